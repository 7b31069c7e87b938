import { ApiError } from '@/core/requests/http'
import { UNREACHABLE } from '@/core/requests'
import { toast } from '@/core/utils/feedback'

/** Refusals that the HTTP client leaves to its callers to explain: not now, and no permission. */
const UNEXPLAINED = [-15000, -15002]

/** Tells why the service didn't do what the user wanted, unless that has been told. */
export function tellRefusal(error: unknown): void {
  if (!(error instanceof ApiError)) return
  if (error.isTold) return
  if (error.err) toast({ message: UNREACHABLE, type: 'error' })
  else if (UNEXPLAINED.includes(error.status ?? 0)) toast({ message: error.message, type: 'error' })
}
