import { settings } from '@/core/constants'
import { loadOutsideScript } from '@/core/outside-scripts'

/** The captcha of the outside risk-control service. */
interface RiskWidget {
  verify(): void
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

/** Prepares the captcha for the organisation; gives the function that shows it and resolves with the id of a passed check. */
export async function prepareRiskCheck(organization: string): Promise<() => Promise<string | undefined>> {
  await loadOutsideScript(settings.outsideFiles.riskControl)
  const widget = await new Promise<RiskWidget>((ready) =>
    window.initSMCaptcha!({ organization, product: 'popup', mode: 'select', width: '420px' }, ready),
  )
  let answer: (rid?: string) => void = () => {}
  widget.onSuccess(({ pass, rid }) => answer(pass ? rid : undefined))
  widget.onClose(() => answer())
  widget.onError(() => answer())
  return () =>
    new Promise((resolve) => {
      answer = resolve
      widget.verify()
    })
}
