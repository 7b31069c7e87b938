/**
 * A browser whose user forbids it, or that has no room left, keeps nothing for a page. The page then works all the same,
 * and what it would keep lasts as long as itself.
 */
const PROBE = 'storage_probe'
/** About as much as a session and its settings take. */
const ROOM = 4096

function inMemory(kept?: Storage): Pick<Storage, 'getItem' | 'setItem' | 'removeItem' | 'clear'> {
  const values = new Map<string, string>()
  return {
    getItem: (key) => values.get(key) ?? kept?.getItem(key) ?? null,
    setItem: (key, value) => void values.set(key, String(value)),
    // A session that has ended must not come back with the next page.
    removeItem(key) {
      values.delete(key)
      kept?.removeItem(key)
    },
    clear() {
      values.clear()
      kept?.clear()
    },
  }
}

export function spareStorage(name: 'localStorage' | 'sessionStorage'): void {
  let storage: Storage | undefined
  try {
    storage = window[name]
    storage.setItem(PROBE, '.'.repeat(ROOM))
    storage.removeItem(PROBE)
  } catch {
    Object.defineProperty(window, name, { configurable: true, value: inMemory(storage) })
  }
}

if (typeof window !== 'undefined') {
  spareStorage('localStorage')
  spareStorage('sessionStorage')
}
