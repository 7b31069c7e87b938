import 'fake-indexeddb/auto'
import { beforeEach, expect, it, vi } from 'vitest'
import { localDatabase } from '@/core/messages/database'
import { store } from '@/core/store'
import { ownDraft } from './draft'

const UID = 42
const EARLIER = `ARTICLE_DRAFT_${UID}`
const old = { articleTitle: '旧', richText: '<p>旧的</p>' }
const fresh = { articleTitle: '新', richText: '<p>新的</p>' }
const signIn = (uid: number) =>
  store.commit('SET_USER', { user: { uid, nickName: '', avatarUrl: '' }, uid, token: '' })

beforeEach(async () => {
  vi.restoreAllMocks()
  localStorage.clear()
  await localDatabase.inputDraft.clear()
  signIn(UID)
})

it('takes over what an earlier version kept, and gives that up only when the database has it', async () => {
  localStorage.setItem(EARLIER, JSON.stringify(old))
  vi.spyOn(console, 'warn').mockReturnValue()
  const put = vi.spyOn(localDatabase.inputDraft, 'put').mockRejectedValueOnce(new Error('no room') as never)
  expect(await ownDraft().read()).toEqual(old)
  expect(localStorage.getItem(EARLIER)).not.toBeNull()
  expect(await ownDraft().read()).toEqual(old)
  expect(localStorage.getItem(EARLIER)).toBeNull()
  expect(put).toHaveBeenCalledTimes(2)
  expect(await ownDraft().read()).toEqual(old)
})

it('goes on with the newest text where the old one is still there after a crash', async () => {
  await ownDraft().save(fresh)
  localStorage.setItem(EARLIER, JSON.stringify(old))
  expect(await ownDraft().read()).toEqual(fresh)
  await ownDraft().remove()
  expect(await ownDraft().read()).toEqual({})
})

it('a published post does not come back with the last save of its editor, and each account has its own', async () => {
  const draft = ownDraft()
  signIn(7)
  await ownDraft().save(old)
  void draft.save(fresh)
  await draft.remove()
  expect(await draft.read()).toEqual({})
  expect(await ownDraft().read()).toEqual(old)
})
