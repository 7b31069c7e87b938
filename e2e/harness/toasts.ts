import type { Page } from 'playwright-core'

type Listener = typeof globalThis & { toasts?: string[] }

/** Runs in the page: keeps the words of each toast, and once more when it starts anew. */
function keepToasts() {
  const toasts = ((globalThis as Listener).toasts = [] as string[])
  new MutationObserver((changes) => {
    const nodes = new Set(changes.flatMap(({ target, addedNodes }) => [target, ...addedNodes]))
    const shown = new Set([...nodes].map((node) => (node as Partial<Element>).closest?.('.toast')))
    for (const toast of shown) if (toast) toasts.push(toast.textContent)
  }).observe(document, { childList: true, subtree: true })
}

/** Notes the toasts of a page from now on, also when it loads again. */
export async function followToasts(page: Page): Promise<void> {
  await page.addInitScript(keepToasts)
  await page.evaluate(keepToasts)
}

/**
 * Settles when the page has shown a toast with this text. On a busy machine that is gone before anybody looks, so what
 * was shown counts too, once.
 */
export async function toast(page: Page, text: string): Promise<void> {
  await page.waitForFunction((text) => {
    const { toasts = [] } = globalThis as Listener
    const index = toasts.findIndex((shown) => shown.includes(text))
    if (index >= 0) toasts.splice(0, index + 1)
    return index >= 0
  }, text)
}
