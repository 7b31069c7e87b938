import { afterAll, expect } from 'vitest'
import { openKivo } from './kivo'

export { shots, type Client } from './kivo'

/** A service and its clients for the journeys of one file. The file fails if a client's page raised an error. */
export async function startKivo() {
  const { close, ...kivo } = await openKivo()
  afterAll(async () => expect(await close()).toEqual([]))
  return kivo
}
