import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { startKivo } from './harness'

const kivo = await startKivo()
const { page } = await kivo.open('阿狸不熬夜')

/** What one frame shows where the channel stands. */
interface Frame {
  /** Rows, a placeholder for them, or words in their place. */
  isFilled: boolean
  /** Of the conversation or what stands for it, without the members beside it. */
  width: number
  /** How many people are in a voice channel, as the header says. */
  count: string
}

declare global {
  interface Window {
    shownFrames: Frame[]
  }
}

const CONTENT = [
  '.coming-channel [role=status] > div',
  '.coming-channel .load-state',
  '.message-view .skeleton',
  '.msg-item',
  '.welcome',
  '.article-item',
  '.resource-rows',
  '.channel-placeholder',
  '.voice-room .people > *',
].join()

/** Notes each frame from now on, in the pages that follow as well. */
async function watchFrames(page: Page): Promise<void> {
  const watch = (content: string) => {
    window.shownFrames = []
    const isSeen = (element: Element) =>
      element.getBoundingClientRect().height > 0 && element.checkVisibility({ opacityProperty: true })
    const note = () => {
      requestAnimationFrame(note)
      const channel = document.querySelector('.channel-detail')
      if (!channel || !isSeen(channel) || document.querySelector('.start-page:not(.hide)')) return
      window.shownFrames.push({
        isFilled: [...channel.querySelectorAll(content)].some(isSeen),
        width: Math.round(channel.querySelector('.view-place')?.getBoundingClientRect().width ?? 0),
        count: channel.querySelector('.top-info .count')?.textContent?.trim() ?? '',
      })
    }
    requestAnimationFrame(note)
  }
  await page.addInitScript(watch, CONTENT)
  await page.evaluate(watch, CONTENT)
}

/** Does something that leads to a channel, and gives what changed from frame to frame until its rows had settled. */
async function visit(go: () => Promise<unknown>, rows: string) {
  await page.evaluate(() => (window.shownFrames = []))
  await go()
  await page.locator(rows).first().waitFor()
  await page.waitForTimeout(500)
  const frames = await page.evaluate(() => window.shownFrames)
  const changes = <T>(values: T[]) => values.filter((value, place) => value !== values[place - 1])
  return {
    blank: frames.filter(({ isFilled }) => !isFilled).length,
    widths: changes(frames.map(({ width }) => width).filter(Boolean)),
    counts: changes(frames.map(({ count }) => count).filter(Boolean)),
  }
}

await page.evaluate(() => (location.hash = '/channel/1001/0'))
await page.locator('.msg-item').first().waitFor()
await watchFrames(page)

const WITH_MEMBERS = 748
const ALONE = 980
const channel = (name: string) => () =>
  page.getByRole('treeitem').getByText(name, { exact: true }).first().click()

test.each([
  ['the start', () => page.reload(), '.msg-item', [WITH_MEMBERS], []],
  ['a post channel', channel('攻略帖子'), '.article-item', [WITH_MEMBERS], []],
  ['a resource channel', channel('装备图鉴'), '.resource-rows', [WITH_MEMBERS], []],
  ['a voice channel', channel('团本一队'), '.voice-room .people > *', [WITH_MEMBERS, ALONE], ['4']],
  ['another text channel', channel('截图与摄影'), '.msg-item', [ALONE, WITH_MEMBERS], ['4']],
])('%s shows no blank frame, and no column jumps', async (_name, go, rows, widths, counts) => {
  expect(await visit(go, rows)).toEqual({ blank: 0, widths, counts })
})
