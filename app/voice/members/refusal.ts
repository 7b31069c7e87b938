import { ApiError } from '@/core/http'
import { toast } from '@/core/utils/feedback'

/** Refusals that the HTTP client leaves to its callers to explain: not now, and no permission. */
const UNEXPLAINED = [-15000, -15002]

/** Tells why the service refused something that the user wanted, unless that has been told. */
export function tellRefusal(error: unknown): void {
  if (error instanceof ApiError && UNEXPLAINED.includes(error.status ?? 0)) {
    toast({ message: error.message, type: 'error' })
  }
}
