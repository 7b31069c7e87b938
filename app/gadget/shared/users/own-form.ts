import { ref, watch, type Ref } from 'vue'
import { useLoad } from '@/core/requests'
import { deleteUserGameCard, listGameCardTypes, saveUserGameCard } from '../../runtime/api'
import { kivo } from '../../runtime/bridge'
import { wayBack } from '../../runtime/navigation'
import { useSave } from '../../runtime/save'
import { UPDATE_USER_INFO_BY_TOKEN, user } from '../../runtime/store'

/** For `OwnForm`: what `formOf` reads of the user's own record. The view calls `fill` when the form begins. */
export function useOwnForm<Form extends object>(formOf: () => Form, onFill = () => {}) {
  const form = ref(formOf()) as Ref<Form>
  function fill() {
    form.value = formOf()
    onFill()
  }
  // A cold start shows the form before it is known whose it is.
  watch(() => user.user.uid, fill)

  const { isBusy, save } = useSave()
  /** Saves the record, then what belongs to it, and leaves. Whoever shows the user hears of it. */
  async function store(send: () => Promise<unknown>, text?: string, sendRest?: () => Promise<unknown>) {
    const goBack = wayBack()
    if (!(await save(send, text))) return
    // The record is stored, even if the rest is refused.
    if (sendRest) await save(sendRest, text)
    goBack()
    void UPDATE_USER_INFO_BY_TOKEN()
    void kivo.call('kivo.refreshUserInfo')
  }
  return { form, fill, isBusy, store }
}

/** Whether a game's card stands on the user's profile; there may be no such card. */
export function useProfileCard(game: number) {
  const isShown = ref(false)
  let isKnownShown = false
  const { data: card, reload } = useLoad(async () => {
    if (!user.user.uid) return undefined
    const { list } = await listGameCardTypes()
    const own = list.find(({ gadgetId }) => gadgetId === game)
    if (own) isShown.value = isKnownShown || Boolean(own.hasOwn)
    return own
  })
  return {
    card,
    isShown,
    reload,
    /** The address may say that it does. */
    begin: ({ hasOwn }: { hasOwn?: string }) => void (isKnownShown = Boolean(hasOwn)),
    async save() {
      if (card.value)
        await (isShown.value ? saveUserGameCard : deleteUserGameCard)({ gameCardId: card.value.id })
    },
  }
}
