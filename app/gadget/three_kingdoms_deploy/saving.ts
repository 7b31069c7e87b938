import type { ApiError } from '@/core/requests/http'
import { toast } from '../runtime/feedback'
import { useSave } from '../runtime/save'

/** Saves under a mask, and says how that went. A second press meanwhile does nothing. */
export function useToldSave() {
  const { isBusy, save } = useSave()
  async function tell(
    request: () => Promise<unknown>,
    { done, failed }: { done?: string; failed: string },
  ): Promise<boolean> {
    if (isBusy.value) return false
    let isTold: boolean | undefined
    const isAccepted = await save(() =>
      request().catch((error: ApiError) => {
        ;({ isTold } = error)
        throw error
      }),
    )
    // Nobody knows whether it has failed when no answer came.
    if (!isAccepted && !isTold) toast(failed)
    else if (isAccepted && done) toast(done)
    return isAccepted
  }
  return { isBusy, save: tell }
}
