import { isRefused, isUnanswered } from '@/core/requests/outcome'
import { toast } from '@/core/utils/feedback'

/** Tells why the service didn't do something, unless the user knows. */
export function tellFailure(error: unknown, action: string): void {
  if (isUnanswered(error) && error.isTold) return
  if (!isRefused(error)) toast({ type: 'error', message: `${action}失败，请检查网络后重试` })
  else if (error.isUnexplained) toast({ type: 'error', message: error.message })
}
