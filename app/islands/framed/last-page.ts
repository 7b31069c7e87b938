import { isRefused } from '@/core/requests/outcome'
import { savedSettings } from '@/core/storage'

/**
 * Reads what a page of an island shows. The island comes back to its last page, but must not open for ever on one that
 * the service refuses.
 */
export async function readPage<T>(islandId: number, page: string, read: () => Promise<T>): Promise<T> {
  try {
    return await read()
  } catch (error) {
    if (isRefused(error) && savedSettings.getLastSelectedTextChannelId(islandId) === page)
      savedSettings.setLastSelectedTextChannelId(islandId, '')
    throw error
  }
}
