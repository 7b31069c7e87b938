import { ApiError } from '../requests/http'

/**
 * Ends a failed step whose failure the user has already seen: logs it and gives nothing. A service out of reach is no
 * fault of the client.
 */
export const logged =
  (step: string) =>
  (error: unknown): undefined => {
    const isCut = error instanceof ApiError && error.err !== undefined
    console[isCut ? 'warn' : 'error'](`${step} fail`, error)
  }
