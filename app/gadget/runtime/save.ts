import { useRequest } from '@/core/requests'
import { showLoading } from './feedback'

/** For buttons that save: one request at a time, under a mask. Gives whether the service has accepted. */
export function useSave() {
  const { isBusy, run } = useRequest()
  const save = (request: () => Promise<unknown>, text = '保存中...') =>
    run(async () => {
      const hide = showLoading(text)
      try {
        await request()
      } finally {
        hide()
      }
    })
  return { isBusy, save }
}
