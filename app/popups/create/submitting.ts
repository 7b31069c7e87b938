import { useRequest } from '@/core/requests'
import { hideLoading, showLoading } from '@/core/utils/feedback'

/** Posts what a dialog makes, once at a time and with the loading mark, and gives the reply when it is made. */
export function useMaking() {
  const { isBusy, run } = useRequest()
  async function make<Reply>(request: () => Promise<Reply>): Promise<Reply | undefined> {
    if (isBusy.value) return undefined
    let reply: Reply | undefined
    showLoading('提交中')
    await run(async () => (reply = await request())).finally(hideLoading)
    return reply
  }
  return { isBusy, make }
}
