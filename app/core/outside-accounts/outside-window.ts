import type { ThirdPartyWindowRequest } from '@contract/host-messages'
import { host, useHostMessage } from '@/core/host'
import { useTimers } from '@/core/page/lifetime'
import { getParamsByUrl } from '@/core/utils/query'

/** How long further answers of a window may follow the first one. */
const SETTLE_TIME = 500

/** The `state` of an authorisation, by which its answer is known. */
export const OAUTH_STATE = { SIGN_IN: 1, BIND: 2 } as const

export const openOutsideWindow = (request: ThirdPartyWindowRequest) => host.send('THIRD_EVENT', request)

/**
 * Hears what a sign-in page outside brings back, as the parameters of the address that it has reached. A burst of
 * answers counts once, with the last one.
 */
export function useOutsideAnswers(
  handlers: Partial<Record<string, (answer: Record<string, string>) => unknown>>,
  settleTime = SETTLE_TIME,
): void {
  const { after } = useTimers()
  let forget = () => {}
  useHostMessage('THIRD_EVENT_CALLBACK', ({ url, eventName }) => {
    const handle = handlers[eventName]
    if (!handle) return
    forget()
    forget = after(settleTime, () => void handle(getParamsByUrl(url) as Record<string, string>))
  })
}

/** The code of an authorisation that was asked for with this state; nothing when the user refused it. */
export const codeOf = ({ code, state }: Record<string, string | undefined>, wanted: number) =>
  code && Number.parseInt(state ?? '', 10) === wanted ? code : undefined
