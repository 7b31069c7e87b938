import type { Page } from 'playwright-core'
import { listed } from './page'

/** Opens the island with the seeded voice channels, and waits for its channels. */
export async function openIsland(page: Page): Promise<void> {
  await page.getByRole('button', { name: '云隙冒险团', exact: true }).click()
  await listed(page, '挂机听歌').waitFor()
}

export { listed as row }
/** The members of a voice channel belong to its row, so a click goes to the name. */
export const channel = (page: Page, title: string) => listed(page, title).locator('.title').first()

/** What the panel below the channels says of the connection. */
export const connection = (page: Page) => page.getByRole('region', { name: '语音连接' })
export const microphone = (page: Page) => page.getByRole('button', { name: '麦克风', exact: true })

/** Joins in the channel's own view. Firefox takes Playwright's double click for two single ones. */
export async function joinByView(page: Page, title: string): Promise<void> {
  await channel(page, title).click()
  await page.getByRole('button', { name: '加入语音频道' }).click()
  await connection(page).getByText('语音已连接').waitFor()
}
