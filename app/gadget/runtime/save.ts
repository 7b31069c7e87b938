import { useRequest } from '@/core/requests'
import { showLoading } from './feedback'

/**
 * For buttons that save: one request at a time, under a mask. Gives whether the service has accepted; a request that
 * gives false has been given up, and whoever did so has told the user. The `options` are those of `useRequest`.
 */
export function useSave() {
  const { isBusy, run } = useRequest()
  async function save(
    request: () => Promise<unknown>,
    text = '保存中...',
    options?: Parameters<typeof run>[1],
  ): Promise<boolean> {
    let result: unknown
    const isAccepted = await run(async () => {
      const hide = showLoading(text)
      try {
        result = await request()
      } finally {
        hide()
      }
    }, options)
    return isAccepted && result !== false
  }
  return { isBusy, save }
}
