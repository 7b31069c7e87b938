import type { Page } from 'playwright-core'
import type { Article } from '../../app/core/types'
import type { Figure } from '../../dev/run/bench'
import { createCaller } from '../../dev/service/caller'
import { openKivo } from '../harness/kivo'

const ROUNDS = 8
/** Names no post. */
const GONE = '1'

/** Opens a post as a link to it does; gives the milliseconds until an element stands in it, and those of its requests. */
const open = (page: Page, articleId: string, awaited: string) =>
  page.evaluate(
    async ([articleId, awaited]) => {
      const root = document.querySelector('#root') as unknown as {
        __vue_app__: {
          config: { globalProperties: { $bus: { $emit: (name: string, page: object) => void } } }
        }
      }
      const { $bus } = root.__vue_app__.config.globalProperties
      performance.clearResourceTimings()
      const start = performance.now()
      $bus.$emit('EVENTBUT_OPEN_POPUP_QUICK_VIEW', { type: 1, articleId, restart: true })
      while (!document.querySelector(`.quick-view ${awaited}`)) await new Promise(requestAnimationFrame)
      const whole = performance.now() - start
      // The comments are asked for once the post is there.
      const requests = performance
        .getEntriesByType('resource')
        .filter(({ name }) => /\/v3\/articles\/\d+$|\/comment\/list\/web$/.test(name))
        .reduce((sum, { duration }) => sum + duration, 0)
      dispatchEvent(new KeyboardEvent('keyup', { key: 'Escape', keyCode: 27 } as KeyboardEventInit))
      while (document.querySelector('.quick-view')) await new Promise(requestAnimationFrame)
      return { whole, requests }
    },
    [articleId, awaited] as const,
  )

export const figures: Figure[] = [
  {
    name: 'a post with 300 comments opens, against an empty one and the time of its requests',
    limit: 1.5,
    async measure() {
      const kivo = await openKivo()
      try {
        const { page } = await kivo.open('阿狸不熬夜')
        const { uid, token } = kivo.accounts.find(({ nickName }) => nickName === '阿狸不熬夜')!
        const call = createCaller(kivo.service.origin, { uid, token })
        const found = await call<{ list: Pick<Article & { id: string }, 'id'>[] }>(
          '/g/v1/article/search/by/title',
          { islandId: 1001, keyword: '签到', size: 1 },
        )
        const { id } = found.data.list[0]!
        // Where the post stands everything about its island is known.
        await page.evaluate(() => (location.hash = '/channel/1001/0'))
        await page.getByRole('treeitem', { name: '攻略帖子' }).click()
        await page.locator('.article-item').first().waitFor()
        await open(page, id, '.comment-item')
        const felt: number[] = []
        const yardstick: number[] = []
        for (let round = 0; round < ROUNDS; round++) {
          const post = await open(page, id, '.comment-item')
          const empty = await open(page, GONE, '.empty')
          felt.push(post.whole)
          yardstick.push(empty.whole - empty.requests + post.requests)
        }
        return { felt: Math.min(...felt), yardstick: Math.min(...yardstick) }
      } finally {
        await kivo.close()
      }
    },
  },
]
