import { isUnanswered } from '../requests/outcome'

/**
 * Ends a failed step whose failure the user has already seen: logs it and gives nothing. A service out of reach is no
 * fault of the client.
 */
export const logged =
  (step: string) =>
  (error: unknown): undefined => {
    console[isUnanswered(error) ? 'warn' : 'error'](`${step} fail`, error)
  }
