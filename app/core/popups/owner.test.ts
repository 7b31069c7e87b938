import { effectScope, nextTick } from 'vue'
import { expect, test } from 'vitest'
import { useKeptRights } from './owner'
import { store } from '../store'
import type { Island, SignedInUser } from '../types'

const signIn = (uid: number) =>
  store.commit('SET_USER', { user: { uid, nickName: '', avatarUrl: '' } as SignedInUser, uid, token: '' })
const readIsland = (permission: string) => {
  store.commit('UPDATE_ISLAND', { id: 10 } as Island)
  store.commit('UPDATE_ISLAND_PERMISSION', permission)
}

test('rights outlast a sign-out, and change once the island was read for whoever signs in', async () => {
  signIn(1)
  readIsland('8')
  const scope = effectScope()
  const rights = scope.run(() => useKeptRights(() => store.state.island.permission))!
  const seen: string[] = []
  for (const happens of [
    () => store.commit('CLEAR_USER'),
    () => readIsland('0'),
    () => signIn(1),
    () => readIsland('8'),
    () => store.commit('CLEAR_USER'),
    () => readIsland('0'),
    () => signIn(1),
    () => readIsland('0'),
  ]) {
    happens()
    await nextTick()
    seen.push(String(rights.value))
  }
  expect(seen.join('')).toBe('88888880')
  scope.stop()
})
