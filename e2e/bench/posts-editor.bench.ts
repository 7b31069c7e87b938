import type { Page } from 'playwright-core'
import type { Figure } from '../../dev/run/bench'
import { openKivo } from '../harness/kivo'

const CHARACTERS = 20_000
const PICTURES = 50
const KEYS = 60

/** Types letters and gives the milliseconds from each key to the picture that shows it. */
async function timesToShow(page: Page): Promise<number[]> {
  await page.evaluate(() => {
    const times: number[] = []
    const measure = () => {
      const start = performance.now()
      requestAnimationFrame(() => setTimeout(() => times.push(performance.now() - start)))
    }
    addEventListener('keydown', measure, { capture: true })
    Object.assign(window, { times, stop: () => removeEventListener('keydown', measure, { capture: true }) })
  })
  // The title takes no more than 60 letters.
  for (let key = 0; key < KEYS; key++) await page.keyboard.press('a', { delay: 30 })
  return page.evaluate(() => {
    const { times, stop } = window as unknown as { times: number[]; stop: () => void }
    stop()
    return times
  })
}

const median = (times: number[]) => times.sort((one, other) => one - other)[Math.floor(times.length / 2)]!

export const figures: Figure[] = [
  {
    name: `a key typed into an article of ${CHARACTERS} characters and ${PICTURES} pictures, against one typed into its title`,
    limit: 1.5,
    async measure() {
      const kivo = await openKivo()
      try {
        const { page } = await kivo.open('阿狸不熬夜')
        await page.waitForFunction(() => location.hash.startsWith('#/channel/'))
        const text = '潮汐钟楼攻略'.repeat(CHARACTERS / PICTURES / 6 + 1).slice(0, CHARACTERS / PICTURES)
        const part = (place: number) =>
          `<p>${text}</p><figure data-type="box_image"><img src="${kivo.service.origin}/picture/photo/${place}.png"></figure>`
        const richText = Array.from({ length: PICTURES }, (_, place) => part(place)).join('')
        await page.evaluate(
          (article) => {
            const root = document.querySelector('#root') as unknown as {
              __vue_app__: {
                config: { globalProperties: { $publishArticle: (options: object) => Promise<unknown> } }
              }
            }
            const { $publishArticle } = root.__vue_app__.config.globalProperties
            void $publishArticle({ islandId: 1001, channelId: 1, article }).catch(() => {})
          },
          { richText, articleTitle: '' },
        )
        await page
          .getByRole('textbox', { name: '正文' })
          .locator('p')
          .nth(PICTURES / 2)
          .click()
        const felt = median(await timesToShow(page))
        await page.getByRole('textbox', { name: '标题' }).click()
        return { felt, yardstick: median(await timesToShow(page)) }
      } finally {
        await kivo.close()
      }
    },
  },
]
