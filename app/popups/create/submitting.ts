import type { Trace } from '@/core/outcome'
import { useRequest } from '@/core/requests'
import { hideLoading, showLoading } from '@/core/utils/feedback'

/**
 * Posts what a dialog has made, once at a time and with the loading mark until the answer comes, and gives whether it
 * is made. A `trace` tells that where the answer gets lost.
 */
export function useSubmitting() {
  const { isBusy, run } = useRequest()
  return {
    isBusy,
    async submit(request: () => Promise<unknown>, trace?: Trace): Promise<boolean> {
      if (isBusy.value) return false
      showLoading('提交中')
      return run(request, { trace }).finally(hideLoading)
    },
  }
}
