import { expect, test } from 'vitest'
import { startKivo } from './harness'
import { createCrawler } from './harness/crawler'

const kivo = await startKivo()
const { page } = await kivo.open('阿狸不熬夜')

/** Controls that are not pressed, and why. */
const EXCEPTIONS = {
  最小化: 'the window stops drawing',
  最大化: 'the other controls move',
  关闭: 'the window goes',
  立即加入: 'the visit ends',
  团本一队: 'the voices there change the page all the time, which would hide a control that does nothing',
}
/** A machine that does much else takes long. */
const PATIENCE = { timeout: 180_000 }

const crawl = await createCrawler(page, Object.keys(EXCEPTIONS))
const channel = (name: string) => page.getByRole('treeitem', { name }).click()
const shown = (text: string) => page.getByText(text).last()

test('every control of an owner does something', PATIENCE, async () => {
  await page.getByRole('button', { name: '云隙冒险团' }).first().click()
  await channel('冒险大厅')
  await shown('今晚目标').waitFor()
  const { dead, pressed } = await crawl()
  expect(dead).toEqual([])
  expect(pressed).toEqual(expect.arrayContaining(['我的设置', '编辑', '表情']))

  await channel('攻略帖子')
  await shown('潮汐钟楼四人攻略').waitFor()
  expect((await crawl()).dead).toEqual([])
})

test('every control of a visitor does something', PATIENCE, async () => {
  await page.evaluate(() => (location.hash = '/channel/102473/113023'))
  await shown('常见问题的答案').waitFor()
  const { dead, pressed } = await crawl('.view', { isFresh: true })
  expect(dead).toEqual([])
  expect(pressed).toContain('群主页')
})

test('a control that does nothing is found', async () => {
  await page.evaluate(() => {
    const place = Object.assign(document.createElement('div'), {
      id: 'dead',
      innerHTML: '<button>没用</button>',
    })
    place.style.cssText = 'position: fixed; top: 0; left: 50%'
    document.body.append(place)
  })
  // Something else may change the page at the same time.
  await expect.poll(async () => (await crawl('#dead', { isFresh: true })).dead).toEqual(['没用 ()'])
})
