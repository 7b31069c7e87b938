import { showModal } from '@/core/utils/feedback'

/** What a page of a menu window offers when it keeps edits of its own. */
export interface MenuPage {
  /** Whether something is edited and not saved; read when the user leaves. */
  hasChange?: boolean
  /** What can't be taken back is under way: nobody leaves before the answer. */
  isBusy?: boolean
  /** Resolves once the service has accepted the edits, and rejects when nothing was saved. */
  handleSave?: () => unknown
  /** Takes the edits back. */
  handleReset?: () => void
}

/** A page has asked in this very moment. */
let isAsked = false

/**
 * Asks about unsaved edits before a page is left, and tells whether to leave. Only "直接离开" drops edits: closing the
 * question stays on the page, and so does a save that the service refuses.
 */
export async function mayLeave(page: MenuPage | undefined | null): Promise<boolean> {
  if (page?.isBusy) return false
  if (!page?.hasChange) return true
  // Of two windows that are left at once, one asks, and the other stays: the same question doesn't open twice.
  if (isAsked) return false
  isAsked = true
  queueMicrotask(() => (isAsked = false))
  const { confirm, cancel } = await showModal({
    title: '提示',
    content: '你所做的修改尚未保存，请选择',
    confirmText: '保存',
    cancelText: '直接离开',
  })
  if (!confirm) return Boolean(cancel)
  try {
    await page.handleSave?.()
    return true
  } catch {
    return false
  }
}
