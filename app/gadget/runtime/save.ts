import { useRequest } from '@/core/requests'
import { showLoading } from './feedback'

/**
 * For buttons that save: one request at a time, under a mask. Gives whether the service has accepted; a request that
 * gives false has been given up, and whoever did so has told the user.
 */
export function useSave() {
  const { isBusy, run } = useRequest()
  async function save(request: () => Promise<unknown>, text = '保存中...'): Promise<boolean> {
    let result: unknown
    const isAccepted = await run(async () => {
      const hide = showLoading(text)
      try {
        result = await request()
      } finally {
        hide()
      }
    })
    return isAccepted && result !== false
  }
  return { isBusy, save }
}
