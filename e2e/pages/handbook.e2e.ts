import { expect, test } from 'vitest'
import { startGadget } from '../harness/gadget'

const { accounts, open, shot, order, callerOf } = await startGadget()
const FIRST = '阿狸不熬夜'
/** Of what the first one gives away this one looks for the rest, and the other way round. */
const SECOND = '木木打野'
const AMMONITE = 522

const uidOf = (name: string) => accounts.find(({ nickName }) => nickName === name)!.uid

async function openPage(route: string, as = FIRST, theme?: 'theme-light' | 'theme-dark', page = 'handbook') {
  const opened = await open(`${page}.html#/${route}`, { as, theme })
  const { gadget } = opened
  const button = (name: string | RegExp) => gadget.getByRole('button', { name, exact: true })
  return { ...opened, button }
}

type Opened = Awaited<ReturnType<typeof openPage>>

/** What a kind in the overview says: "3 / 5". */
const progressOf = ({ gadget }: Opened, kind: string) =>
  gadget.getByRole('button', { name: new RegExp(`^${kind}`) }).locator('small')
const rowOf = ({ gadget }: Opened, name: string) => gadget.locator('.item-row', { hasText: name })
const numberOf = async (name: string, itemId: number) =>
  (await callerOf(name)<{ item: { count: number } }>('/animalCrossingItem/info', { itemId })).data.item.count

test('ten marks move the overview, and what two people can exchange becomes a message', async () => {
  const opened = await openPage('')
  const { gadget, button } = opened
  await button('清空图鉴').click()
  await button('确定').click()
  for (const kind of ['服饰', '家具']) {
    await expect.poll(() => progressOf(opened, kind).textContent()).toBe('0 / 5')
    await button(new RegExp(`^${kind}`)).click()
    for (let marked = 0; marked < 5; marked++) await button('我有').first().click()
    await button('返回').click()
    await expect.poll(() => progressOf(opened, kind).textContent()).toBe('5 / 5')
  }

  await button(/^唱片/).click()
  await rowOf(opened, '雨天舞曲').getByText('我有').click()
  await rowOf(opened, '雨天舞曲').getByText('可摸').click()
  for (const wanted of ['海边民谣', '生日歌']) await rowOf(opened, wanted).getByText('想要').click()
  await rowOf(opened, '雨天舞曲').getByText('雨天舞曲').click()
  await gadget.getByRole('tab', { name: /人想要/ }).click()
  // A look at somebody's card comes back to the same list.
  await button(`${SECOND}的名片`).click()
  await gadget.getByText('群友圈').waitFor()
  await button('返回').click()
  await gadget.locator('.user', { hasText: SECOND }).getByText('一键对比').click()
  await button('生日歌').click()
  await button('一键私信').click()
  await shot(opened, 'handbook-message')
  await order({ path: '/message/sendV2', instead: 'half', times: 1 })
  await button('确认发送').click()
  await gadget.getByText('发送失败').waitFor()
  // The first one has arrived all the same, and this is another.
  await gadget.getByRole('textbox', { name: '一键私信' }).fill('我可以给：雨天舞曲，明晚行吗？')
  await button('确认发送').dblclick()
  await gadget.getByText('发送成功').waitFor()

  const call = callerOf(SECOND)
  const { data } = await call<{ conversationId: number }>('/message/conversationId', {
    otherUid: uidOf(FIRST),
  })
  const messages = await call<{ list: { content: string }[] }>('/message/v2/messages', data)
  const offers = messages.data.list.filter(({ content }) => content.includes('我可以给'))
  expect(offers.map(({ content }) => content)).toEqual([
    '我可以给：\r\n雨天舞曲 \r\n\r\n我想要：\r\n海边民谣 ',
    '我可以给：雨天舞曲，明晚行吗？',
  ])
  // The way back finds the item with the list of those who want it.
  await button('返回').click()
  await gadget.getByRole('tab', { name: /人想要/, selected: true }).waitFor()
})

test('quick counts are stored as they stand, and go back when the service refuses', async () => {
  const opened = await openPage('handbook/item2?type=3', '老K')
  const { gadget } = opened
  const number = rowOf(opened, '菊石').locator('output')
  const add = rowOf(opened, '菊石').getByRole('button', { name: '增加' })
  const before = Number(await number.textContent())
  await order({ path: '/animalCrossingItem/setItemCount', delayMs: 300, times: 1 })
  for (let tap = 0; tap < 4; tap++) await add.click()
  await expect.poll(() => numberOf('老K', AMMONITE)).toBe(before + 4)
  await order({ path: '/animalCrossingItem/setItemCount', status: -5, message: '稍后再试', times: 1 })
  await add.click()
  await gadget.getByText('稍后再试').waitFor()
  await expect.poll(() => number.textContent()).toBe(String(before + 4))
})

test('a tick whose answer gets lost counts, and can be taken back', async () => {
  const { data } = await callerOf('老K')<{ list: { id: number; entity: { name: string } }[] }>(
    '/animalCrossing/handbook/fish/v2',
  )
  const [{ id, entity }] = data.list as [(typeof data.list)[0]]
  const opened = await openPage('handbook/list?type=1', '老K')
  const tick = rowOf(opened, entity.name).locator('.chip')
  const before = await numberOf('老K', id)
  await order({ path: '/animalCrossing/handbook/setEntityCollected', instead: 'half' })
  await tick.click()
  await expect.poll(() => numberOf('老K', id)).not.toBe(before)
  await tick.click()
  await expect.poll(() => numberOf('老K', id)).toBe(before)
})

test('an item that is reached through the comparison of another one is the one that is marked', async () => {
  const opened = await openPage(`handbook/item/detail?id=${AMMONITE}&tab=2`, '柚子汽水')
  const { gadget, button } = opened
  await button('一键对比').first().click()
  await button(/^更新我的图鉴/).click()
  await rowOf(opened, '腕龙的头骨').getByText('腕龙的头骨').click()
  await gadget.getByText('脖子很长').waitFor()
  const before = await numberOf('柚子汽水', AMMONITE)
  await button('增加').click()
  await button('返回').click()
  await button('返回继续交换').click()
  await gadget.getByText('我可交换 且 TA想要的').waitFor()
  await button('返回').click()
  await button('增加').click()
  await expect.poll(() => numberOf('柚子汽水', AMMONITE)).toBe(before + 1)
})

test('thousands of items are drawn a few at a time, and the way back finds the place', async () => {
  const opened = await openPage('', '七海Nana')
  const { gadget, button, page } = opened
  const path = '/animalCrossingItem/listV2'
  // By now it is known who the user is: nothing loads by itself any more.
  await expect.poll(() => progressOf(opened, '家具').textContent()).toMatch(/ 5$/)
  await order({ path, status: -5, message: '稍后再试', times: 1 })
  await button(/^家具/).click()
  await gadget.getByText('请求数据出错，请点击重试').waitFor()
  expect(await gadget.getByText('无结果').count()).toBe(0)
  await page.context().route(`**${path}`, (route) => {
    const list = Array.from({ length: 3000 }, (_, place) => {
      const marks = { count: 0, wanted: 0, exchangeTag: 0 }
      return { id: AMMONITE + place, type: 10, name: `椅子${place}`, picUrl: '', ...marks }
    })
    const headers = { 'access-control-allow-origin': '*' }
    return route.fulfill({ headers, json: { status: 0, data: { list, hasMore: false } } })
  })
  await gadget.getByText('请求数据出错，请点击重试').click()
  await gadget.getByText('椅子0', { exact: true }).waitFor()
  const list = gadget.locator('.load-more-list')
  for (const place of [1500, 2990, 700]) {
    await list.evaluate((box, top) => (box.scrollTop = top), place * 72)
    await gadget.getByText(`椅子${place + 3}`, { exact: true }).waitFor()
    expect(await gadget.locator('.item-row').count()).toBeLessThan(50)
  }
  await gadget.getByText('椅子703', { exact: true }).click()
  await gadget.getByText('加载失败').waitFor()
  await button('返回').click()
  await gadget.getByText('椅子703', { exact: true }).waitFor()
  expect(await list.evaluate((box) => box.scrollTop)).toBe(700 * 72)
})

test('a notice and an offer are published once, and the next form is empty', async () => {
  const opened = await openPage('handbook/village/list', '木木打野')
  const { gadget, button } = opened
  const text = gadget.getByRole('textbox', { name: '搬家说明' })
  await button('搬家').first().click()
  await text.fill('团子今晚出发')
  await order({ path: '/animalCrossing/post', status: -5, message: '稍后再试', times: 1 })
  await button('发布').click()
  await gadget.getByText('稍后再试').waitFor()
  await button('发布').dblclick()
  await button('搬家').nth(1).click()
  await gadget.getByText('奶盖', { exact: true }).waitFor()
  expect(await text.inputValue()).toBe('')
  const { data } = await callerOf(SECOND)<{ list: { content: string }[] }>(
    '/animalCrossing/exchange/newestAnimalMoving',
    { relatedExchangeId: 1 },
  )
  expect(data.list.filter(({ content }) => content === '团子今晚出发')).toHaveLength(1)

  // The board is another page, which the way back leads out of.
  await button('返回').click()
  await button('村民搬家').click()
  await gadget.locator('.circle-item', { hasText: '团子今晚出发' }).waitFor()
  await button('返回').click()
  await button('村民搬家').waitFor()
  await button('返回').click()
  await expect.poll(() => opened.calls.at(-1)?.[0]).toBe('kivo.closePage')

  const market = await openPage('?islandId=1001', '木木打野', 'theme-light', 'handbook_exchange')
  await market.button('发布动态').click()
  await market.button('唱片').click()
  const offer = market.gadget.getByRole('textbox', { name: '动态内容' })
  await expect.poll(() => offer.inputValue()).toMatch(/^我想要：\n.+\n我可以给：\n.+$/)
  await market.button('发布').click()
  await market.gadget.getByRole('tab', { name: '唱片' }).click()
  await market.gadget.locator('.circle-item', { hasText: '我可以给' }).waitFor()
})

test('a typed name counts with another condition, and who moves in is there on the way back', async () => {
  const { gadget, button } = await openPage('animal_cross/cards?type=3', '老K')
  await button('去添加').click()
  const villagers = gadget.locator('.village-item')
  await gadget.getByRole('searchbox').fill('枫叶')
  await button('全部性别').click()
  await button('女').click()
  await expect.poll(() => villagers.locator('b').allTextContents()).toEqual(['枫叶'])
  await button('入住').click()
  await button('返回').click()
  await button('枫叶').waitFor()
})

test.runIf(process.env.KIVO_SHOTS)('looks', { timeout: 600_000 }, async () => {
  for (const theme of ['theme-dark', 'theme-light'] as const) {
    const views: [name: string, route: string, seen: string, press?: string, page?: string][] = [
      ['overview', '', '已入住'],
      ['fish', 'handbook/list?type=1', '鲈鱼', '全部位置'],
      ['tiles', 'handbook/list?type=2', '凤蝶', '宫格'],
      ['month', `handbook/list?type=1&isLimit=1&limitMonth=${new Date().getMonth() + 1}`, '收集进度'],
      ['clothes', 'handbook/item?type=8&filterTags=蓝色', '条纹短袖', '已筛选蓝色'],
      ['exchange', 'handbook/item?exchangeContent=木椅 复古沙发 海边民谣 菊石', '木椅'],
      ['fossils', 'handbook/item2?type=3&source=exchange', '菊石'],
      ['villagers', 'handbook/village/list', '团子', '全部月份'],
      ['villager', 'handbook/village/detail?entityId=1', '口头禅'],
      ['villager-moves', 'handbook/village/detail?entityId=1&tab=2', '打包'],
      ['publish', 'handbook/village/publish_move?id=1&name=团子', '发布'],
      ['item', 'handbook/item/detail?id=527', '名称'],
      ['item-users', 'handbook/item/detail?id=540&tab=3', '一键对比'],
      ['comparison', 'handbook/comparison?type=7&otherUid=10002', 'TA可交换'],
      ['other', 'handbook/comparison/other?type=4&userId=10002', '返回查看', '全部类型'],
      ['market', '', '一键查看', undefined, 'handbook_exchange'],
      ['moves', '', '团子', undefined, 'villagers_move'],
    ]
    for (const [name, route, seen, press, page] of views) {
      const opened = await openPage(route, FIRST, theme, page)
      await opened.gadget.getByText(seen).first().waitFor()
      if (press) await opened.button(press).click()
      // What has just come moves into its place.
      await opened.page.waitForTimeout(300)
      await shot(opened, `handbook-${theme}-${name}`)
      await opened.page.context().close()
    }
  }
})
