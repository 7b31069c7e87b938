import type { OutsideFile } from '@contract/service-settings'

const scripts = new Map<string, Promise<void>>()

/**
 * Runs another maker's script, once for the page. The browser runs it only when it matches its digest. After a
 * failure the next call tries again.
 */
export function loadOutsideScript({ url, integrity }: OutsideFile): Promise<void> {
  const known = scripts.get(url)
  if (known) return known

  const script = Object.assign(document.createElement('script'), {
    src: url,
    integrity,
    crossOrigin: 'anonymous',
  })
  const loading = new Promise<void>((resolve, reject) => {
    script.onload = () => resolve()
    script.onerror = () => {
      script.remove()
      scripts.delete(url)
      reject(new Error(`the script ${url} did not load or is not the expected one`))
    }
  })
  scripts.set(url, loading)
  document.head.append(script)
  return loading
}
