import type { Page } from 'playwright-core'
import { expect } from 'vitest'
import { toast } from './toasts'
import { channel } from './voice'

const openSettings = (page: Page) => page.getByRole('button', { name: '我的设置' }).click()

/**
 * Somebody for whom the site doesn't give out the settings loads the page anew, as it advises, and finds the text that was
 * begun. `page` shows something of the site that isn't the client yet.
 */
export async function reloadForMissingPart(page: Page): Promise<void> {
  const input = page.getByRole('textbox', { name: '说点什么' })
  const files = '**/web/assets/ZuPopupSet-*'
  await page.context().route(files, (route) => route.abort())
  await page.goto(new URL('/channel/1001/0', page.url()).href)
  await channel(page, '冒险大厅').click()
  await input.click()
  await page.keyboard.insertText('还没写完')
  await openSettings(page)
  await toast(page, '页面没有加载完整，请刷新后重试')
  await page.context().unroute(files)
  await Promise.all([page.waitForEvent('load'), page.getByRole('button', { name: '刷新页面' }).click()])
  await expect.poll(() => input.textContent()).toBe('还没写完')
}

/** Whether the browser has every part of the client, and need not ask the site for it. */
const hasAllParts = (page: Page) =>
  page.evaluate(async () => {
    const parts = (await (await fetch('/web/parts.json')).json()) as string[]
    const kept = { cache: 'only-if-cached', mode: 'same-origin' } as const
    return fetch(`/web/${parts.at(-1)}`, kept).then(
      ({ ok }) => ok,
      () => false,
    )
  })

/** Opens the settings, which nobody has opened before, while `cut` keeps the network away. */
export async function openOffline(page: Page, cut = () => page.context().setOffline(true)): Promise<void> {
  await expect.poll(() => hasAllParts(page)).toBe(true)
  await cut()
  await openSettings(page)
  const settings = page.getByRole('dialog', { name: '设置', exact: true })
  await settings.getByRole('navigation').getByRole('button', { name: '外观设置' }).click()
  await settings.getByText('暗黑模式').waitFor()
}
