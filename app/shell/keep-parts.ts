const address = (part: string) => import.meta.env.BASE_URL + part

/**
 * Has a browser keep every part of the client while the page has nothing else to do, so that an outage finds them there,
 * and so does a release that takes them away: most browsers never ask again for a part that has failed.
 */
export async function keepParts(): Promise<void> {
  try {
    const parts = (await (await fetch(address('parts.json'), { cache: 'no-cache' })).json()) as string[]
    for (const part of parts) await (await fetch(address(part))).arrayBuffer()
  } catch {
    addEventListener('online', () => void keepParts(), { once: true })
  }
}
