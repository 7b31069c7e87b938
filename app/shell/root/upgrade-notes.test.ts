import { expect, test, vi } from 'vitest'
import { allOpeners } from '../all-popups'

// A popup's code comes when it is first opened; here it is there before, however busy the machine.
await import('./ZuPopupUpgrade.vue')
const LOADING = { timeout: 120_000 }
const settled = () => new Promise((done) => setTimeout(done, 80))
const button = (text: string) =>
  [...document.querySelectorAll('button')].find((item) => item.textContent?.trim() === text)!

test('an upgrade is put off by its button and by a press outside, and shows no foreign markup', async () => {
  const open = async (upgradeInfo: object) => {
    const answer = allOpeners.popupUpgrade({ upgradeInfo }).then(
      () => 'now',
      () => 'later',
    )
    await vi.waitFor(() => expect(button('立即升级')).toBeTruthy(), LOADING)
    return { answer, notes: document.querySelector('.notes')! }
  }
  const press = (target: Element) => target.dispatchEvent(new MouseEvent('mousedown', { bubbles: true }))

  const first = await open({ devDesc: 'for testers', desc: '**新** <img src=x>' })
  expect(first.notes.innerHTML).toContain('<strong>新</strong> &lt;img src=x&gt;')
  press(first.notes)
  await settled()
  button('立即升级').click()
  expect(await first.answer).toBe('now')

  const second = await open({ isUpgradeToTestVersion: true, desc: 'for all' })
  expect([...second.notes.querySelectorAll('li')].map((item) => item.textContent)).toEqual(['修复若干BUG'])
  press(document.body)
  expect(await second.answer).toBe('later')
})
