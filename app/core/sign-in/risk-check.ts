import { settings } from '../constants'
import { loadOutsideScript } from '../page/outside-scripts'

/** The captcha of the outside risk-control service. */
interface RiskWidget {
  verify(): void
  /** Takes the captcha away; after an answer this has to come before the next `verify`. */
  reset(): void
  onSuccess(hear: (answer: { pass: boolean; rid: string }) => void): void
  onClose(hear: () => void): void
  onError(hear: () => void): void
}
declare global {
  interface Window {
    initSMCaptcha?: (
      settings: { organization: string; product: string; mode: string; width: string },
      ready: (widget: RiskWidget) => void,
    ) => void
  }
}

export interface RiskCheck {
  /** Shows the captcha; gives the id of a passed check, and nothing when the user has failed or closed it. */
  ask: () => Promise<string | undefined>
  close: () => void
}

/** Prepares the captcha for the organisation. Only `onFailed` tells a wrong answer from a closed captcha. */
export async function prepareRiskCheck(
  organization: string,
  { width = '420px', onFailed = () => {} } = {},
): Promise<RiskCheck> {
  await loadOutsideScript(settings.outsideFiles.riskControl)
  const widget = await new Promise<RiskWidget>((ready) =>
    window.initSMCaptcha!({ organization, product: 'popup', mode: 'select', width }, ready),
  )
  let answer: ((rid?: string) => void) | undefined
  let isAnswered = false
  widget.onSuccess(({ pass, rid }) => {
    isAnswered = true
    if (!pass || !rid) onFailed()
    answer?.(pass && rid ? rid : undefined)
  })
  widget.onClose(() => answer?.())
  widget.onError(() => answer?.())
  return {
    ask: () =>
      new Promise((resolve) => {
        answer = (rid) => {
          answer = undefined
          resolve(rid)
        }
        if (isAnswered) widget.reset()
        isAnswered = false
        widget.verify()
      }),
    close() {
      if (!answer) return
      widget.reset()
      answer()
    },
  }
}
