import { expect, test, vi } from 'vitest'
import { popupOpeners } from '../shared-popups'

// A popup's code comes when it is first opened; here it is there before, however busy the machine.
await import('./ZuIslandJoin.vue')
const LOADING = { timeout: 120_000 }
const box = () => document.querySelector('[role=dialog]')
const button = (text: string) =>
  [...document.querySelectorAll('button')].find((item) => item.textContent?.trim() === text)!

test('a request to join carries the answer, and rejects when it is given up', async () => {
  const open = async () => {
    const answer = popupOpeners.islandJoin({ islandTitle: '云隙' })
    await vi.waitFor(() => expect(box()?.getAttribute('aria-label')).toBe('申请加入超级群「云隙」'), LOADING)
    return { answer }
  }
  const sent = await open()
  const field = document.querySelector('textarea')!
  field.value = '一起玩'
  field.dispatchEvent(new Event('input'))
  button('发送申请').click()
  expect(await sent.answer).toEqual({ confirm: true, content: '一起玩' })

  const dropped = await open()
  document.querySelector<HTMLElement>('[aria-label=关闭]')!.click()
  await expect(dropped.answer).rejects.toThrow()
})
