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

interface Listed {
  id: number
  title: string
}

/**
 * Posts what a dialog makes for an island, and gives its record, or nothing when it wasn't made. Where the answer gets
 * lost, the island's list holds the record, so nobody makes a thing twice.
 */
export function useMaking<Made extends Listed>(readList: () => Promise<Made[]>) {
  const { isBusy, submit } = useSubmitting()

  async function make(title: string, request: () => Promise<Made>): Promise<Made | undefined> {
    let made: Made | undefined
    let before: Set<number> | undefined
    const trace = async () => {
      const namesakes = (await readList()).filter((one) => one.title.trim() === title.trim())
      before ??= new Set(namesakes.map(({ id }) => id))
      made = namesakes.find(({ id }) => !before!.has(id))
      return made?.id
    }
    return (await submit(async () => (made = await request()), trace)) ? made : undefined
  }
  return { isBusy, make }
}
