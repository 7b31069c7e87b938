import type { Page } from 'playwright-core'
import { expect } from 'vitest'

/** Tells whether the client's local database holds this text, in one of its tables or in any. */
export const keeps = (page: Page, text: string, table?: string) =>
  page.evaluate(
    async ([text, table]) => {
      const settled = <Value>(request: IDBRequest<Value>) =>
        new Promise<Value>((resolve, reject) => {
          request.onsuccess = () => resolve(request.result)
          request.onerror = () => reject(request.error)
        })
      const database = await settled(indexedDB.open('kivo'))
      const tables = table ? [table] : [...database.objectStoreNames]
      const rows = tables.map((name) => settled(database.transaction(name).objectStore(name).getAll()))
      const found = JSON.stringify(await Promise.all(rows)).includes(text!)
      database.close()
      return found
    },
    [text, table],
  )
/** Settles when the client has written this text into its local database, where it outlives the page. */
export const stored = (page: Page, text: string) => expect.poll(() => keeps(page, text)).toBe(true)
/** Settles when no draft with this text would come back after a restart. */
export const draftIsGone = (page: Page, text: string) =>
  expect.poll(() => keeps(page, text, 'inputDraft')).toBe(false)
