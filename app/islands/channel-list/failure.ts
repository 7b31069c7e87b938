import { ApiError } from '@/core/requests/http'
import { toast } from '@/core/utils/feedback'

/** Tells why the service didn't do something, unless the user knows. */
export function tellFailure(error: unknown, action: string): void {
  if (error instanceof ApiError && error.isTold) return
  const isRefused = error instanceof ApiError && error.status !== undefined
  if (!isRefused) toast({ type: 'error', message: `${action}失败，请检查网络后重试` })
  else if (error.isUnexplained) toast({ type: 'error', message: error.message })
}
