import { beforeEach, expect, test, vi } from 'vitest'
import { defineComponent, h, nextTick } from 'vue'
import { bus } from '../bus'
import { openPopup } from './popup'
import { store } from '../store'
import type { Island, SignedInUser } from '../types'

const signIn = (uid: number) =>
  store.commit('SET_USER', { user: { uid, nickName: '', avatarUrl: '' } as SignedInUser, uid, token: '' })
const openIsland = (id: number) => store.commit('UPDATE_ISLAND', { id } as Island)

const editor = defineComponent({
  props: { title: String, row: Object },
  emits: { done: (_text: string) => true, dismiss: () => true },
  setup:
    (props, { emit }) =>
    () =>
      h('button', { onClick: () => emit('done', 'saved') }, props.title),
})
const load = async () => ({ default: editor })
const shown = () => [...document.querySelectorAll('button')]
const settled = () => new Promise((done) => setTimeout(done))

beforeEach(() => {
  vi.restoreAllMocks()
  document.body.replaceChildren()
  signIn(1)
  openIsland(10)
})

test('a double click opens a popup once, however long it loads, and its answer counts once', async () => {
  const heard: unknown[] = []
  const edit = (id: number) => {
    const options = { rejectOnDismiss: true, onClosed: () => heard.push(`${id} has gone`) }
    openPopup(load, { title: '编辑', row: { id } }, options).then(
      (answer) => heard.push(answer),
      () => heard.push('dismissed'),
    )
  }
  edit(1)
  edit(2)
  const other = openPopup(load, { title: '删除' })
  await settled()
  edit(3)
  await settled()
  expect(shown().map((button) => button.textContent)).toEqual(['编辑', '删除'])

  shown()[0]!.click()
  await settled()
  expect(heard.toSorted()).toEqual(['1 has gone', '2 has gone', '3 has gone', 'saved'])
  other.close()
  expect(shown()).toEqual([])
})

test('a popup that stays may be opened over itself later on', async () => {
  const now = vi.spyOn(performance, 'now')
  now.mockReturnValue(1000)
  void openPopup(load)
  await settled()
  now.mockReturnValue(2000)
  const second = openPopup(load)
  await settled()
  expect(shown()).toHaveLength(2)
  second.close()
  expect(shown()).toHaveLength(1)
})

test('popups close with their user or island, and wait for the same user', async () => {
  void openPopup(load, { title: 'of the user' })
  void openPopup(load, { title: 'of the island' }, { owner: 'island' })
  void openPopup(load, { title: 'of nobody' }, { owner: 'nobody' })
  const titles = async () => {
    await settled()
    await nextTick()
    return shown().map((button) => button.textContent)
  }
  store.commit('CLEAR_USER')
  signIn(1)
  expect(await titles()).toEqual(['of the user', 'of the island', 'of nobody'])
  openIsland(11)
  expect(await titles()).toEqual(['of the user', 'of nobody'])
  store.commit('CLEAR_USER')
  await nextTick()
  void openPopup(load, { title: 'of who signs in' })
  signIn(2)
  expect(await titles()).toEqual(['of nobody', 'of who signs in'])
  signIn(3)
  expect(await titles()).toEqual(['of nobody'])
  void openPopup(load, { title: 'of who signs out' })
  bus.$emit('SIGN_OUT')
  expect(await titles()).toEqual(['of nobody'])
})
