import { useRequest } from '@/core/requests'
import { hideLoading, showLoading } from '@/core/utils/feedback'

/** Posts what a dialog has made, once at a time and with the loading mark until the answer comes. */
export function useSubmitting() {
  const { isBusy, run } = useRequest()
  return {
    isBusy,
    async submit(request: () => Promise<unknown>) {
      if (isBusy.value) return
      showLoading('提交中')
      await run(request).finally(hideLoading)
    },
  }
}
