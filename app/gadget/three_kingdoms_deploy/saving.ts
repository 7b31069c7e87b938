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
    const isAccepted = await save(request)
    if (!isAccepted) toast(failed)
    else if (done) toast(done)
    return isAccepted
  }
  return { isBusy, save: tell }
}
