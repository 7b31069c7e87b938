import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { shots, startKivo } from './harness'
import { hearsSomebody } from './harness/sound'
import { channel, connection, microphone, openIsland } from './harness/voice'

const LOCKED = '小黑屋'
const [OWNER, GUEST] = ['阿狸不熬夜', '老K']

const kivo = await startKivo()
const [owner, guest] = await Promise.all([OWNER, GUEST].map((name) => kivo.open(name)))

const dialog = guest.page.getByRole('dialog', { name: '请输入密码' })
const password = dialog.getByPlaceholder('请输入1-8位密码')

async function join(page: Page) {
  await openIsland(page)
  await channel(page, LOCKED).click()
  await page.getByRole('button', { name: '加入语音频道' }).click()
}

test('a channel with a password lets its managers in, and whoever knows it', async () => {
  await join(owner.page)
  await connection(owner.page).getByText('语音已连接').waitFor()
  await microphone(owner.page).click()

  await openIsland(guest.page)
  await channel(guest.page, '挂机听歌').dblclick()
  await connection(guest.page).getByText('语音已连接').waitFor()
  await join(guest.page)
  await expect.poll(() => password.evaluate((field) => field === document.activeElement)).toBe(true)
  await guest.page.keyboard.press('Enter')
  await guest.page.getByText('密码不能为空').waitFor()
  await guest.page.keyboard.type('1234')
  await shots(guest, 'voice-password')
  await guest.page.keyboard.press('Enter')
  await guest.page.getByText('频道密码错误').waitFor()
  // The mistake costs neither the call nor another way to the dialog.
  await connection(guest.page).getByText('挂机听歌').waitFor()
  await expect.poll(() => password.getAttribute('aria-invalid')).toBe('true')
  await password.fill('8888')
  await dialog.getByRole('button', { name: '确定' }).click()
  await connection(guest.page).getByText('语音已连接').waitFor()
  await guest.page.getByRole('button', { name: '扬声器', exact: true }).click()
  await expect.poll(() => hearsSomebody(guest)).toBe(true)
})
