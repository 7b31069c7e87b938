import { ApiError, mayToast } from '@/core/http'
import { toast } from '@/core/utils/feedback'

/** Tells of a refusal that the HTTP client leaves to its callers, and passes it on. */
export function tellRefusal(error: unknown): never {
  if (error instanceof ApiError && error.status !== undefined && !mayToast(error.status, {})) {
    toast({ message: error.message, type: 'error' })
  }
  throw error
}
