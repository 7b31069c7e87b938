import type { Page } from 'playwright-core'
import type { Article } from '../../app/core/types'
import type { Figure } from '../../dev/run/bench'
import { createCaller } from '../../dev/service/caller'
import { openKivo } from '../harness/kivo'

const ROUNDS = 8
/** Names no post. */
const GONE = '1'

/** Opens a post; gives the milliseconds until an element stands in it, and those of the request for its comments. */
export const open = (page: Page, articleId: string, awaited: string) =>
  page.evaluate(
    async ([articleId, awaited]) => {
      const root = document.querySelector('#root') as unknown as {
        __vue_app__: {
          config: { globalProperties: { $bus: { $emit: (name: string, page: object) => void } } }
        }
      }
      const { $bus } = root.__vue_app__.config.globalProperties
      const until = (isThere: () => boolean) =>
        new Promise<void>((done) => {
          const look = () => {
            if (!isThere()) return
            observer.disconnect()
            done()
          }
          const observer = new MutationObserver(look)
          observer.observe(document.body, { childList: true, subtree: true })
          look()
        })
      performance.clearResourceTimings()
      const start = performance.now()
      $bus.$emit('EVENTBUT_OPEN_POPUP_QUICK_VIEW', { type: 1, articleId, restart: true })
      await until(() => document.querySelector(`.quick-view ${awaited}`) !== null)
      const whole = performance.now() - start
      const [comments] = performance
        .getEntriesByType('resource')
        .filter(({ name }) => name.endsWith('/comment/list/web'))
      dispatchEvent(new KeyboardEvent('keyup', { key: 'Escape', keyCode: 27 } as KeyboardEventInit))
      await until(() => !document.querySelector('.quick-view'))
      return { whole, request: comments?.duration ?? 0 }
    },
    [articleId, awaited] as const,
  )

export const figures: Figure[] = [
  {
    name: 'a post with 300 comments opens, against an empty one and the request for them',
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
        const posts: Awaited<ReturnType<typeof open>>[] = []
        const empty: typeof posts = []
        for (let round = 0; round < ROUNDS; round++) {
          posts.push(await open(page, id, '.comment-item'))
          empty.push(await open(page, GONE, '.empty'))
        }
        const shortest = (part: 'whole' | 'request', list: typeof posts) =>
          Math.min(...list.map((opening) => opening[part]))
        const yardstick = shortest('whole', empty) + shortest('request', posts)
        return { felt: shortest('whole', posts), yardstick }
      } finally {
        await kivo.close()
      }
    },
  },
]
