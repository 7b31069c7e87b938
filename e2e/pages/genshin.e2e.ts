import { expect, test } from 'vitest'
import type { GenshinRecruit } from '../../app/gadget/genshin_recruit/api'
import { startGadget } from '../harness/gadget'

const { accounts, open, order, callerOf, shot } = await startGadget()
const uidOf = (name: string) => accounts.find(({ nickName }) => nickName === name)!.uid

async function openPage(route: string, as: string, theme?: 'theme-light') {
  const opened = await open(`genshin_recruit.html#/${route}`, { as, theme })
  const { gadget } = opened
  const button = (name: string | RegExp) => gadget.getByRole('button', { name, exact: true })
  return { ...opened, button, row: (name: string) => gadget.locator('.ki-row', { hasText: name }) }
}

test('one publishes, another leaves their team to join, talks, is kicked, and the board follows', async () => {
  const owner = await openPage('', '阿狸不熬夜')
  const { gadget, button, row } = owner
  await gadget.locator('.recruit-item').first().waitFor()
  await shot(owner, 'team-board')
  await button('发布组队').click()
  await button('发布').click()
  await gadget.getByText('请选择联机人数').waitFor()
  await row('联机人数').click()
  await button('3 人').click()
  await row('标签').click()
  await gadget.locator('.chip').first().click()
  await button('确定').click()
  const note = gadget.getByRole('textbox', { name: '组队说明' })
  await note.fill('今晚深渊，来个奶妈')
  await button('返回').click()
  await button('发布组队').click()
  await expect.poll(() => note.inputValue()).toBe('今晚深渊，来个奶妈')
  await shot(owner, 'team-create')
  await button('发布').dblclick()
  await button('组队完毕').waitFor()
  const id = new URL(gadget.url().replace('#/', '')).searchParams.get('id')!
  const talk = (content: string, replyCommentId: number | string = '') =>
    callerOf('七海Nana')<{ comment: { id: number } }>('/genshinRecruit/comment', {
      recruitId: id,
      content,
      replyCommentId,
    })
  const { comment } = (await talk('几点开始？')).data
  for (const reply of ['八点', '九点', '十点', '算了']) await talk(reply, comment.id)

  const player = await openPage(`?path=detail&id=${id}`, '木木打野', 'theme-light')
  await player.gadget.getByText('UID:*********').first().waitFor()
  await player.button('共 4 条回复 >').click()
  for (const reply of ['八点', '算了']) await player.gadget.getByText(reply).waitFor()
  await player.button('加入').click()
  await player.gadget.getByText('您正在其他队伍中', { exact: true }).waitFor()
  await player.gadget.getByText('确认退出原有队伍').waitFor()
  await player.button('确定').click()
  await player.button('退出组队').click()
  // The second half of a double click doesn't leave again what the first one has joined.
  const { mouse } = player.page
  const { x, y } = (await player.button('加入').boundingBox())!
  await mouse.click(x + 9, y + 9)
  await player.button('退出组队').waitFor()
  await mouse.down({ clickCount: 2 })
  await mouse.up({ clickCount: 2 })
  await player.gadget.getByRole('textbox').fill('我来')
  await player.button('发送').click()
  await player.gadget.locator('.comment-item', { hasText: '我来' }).waitFor()
  await shot(player, 'team-detail-light')

  await button('返回').click()
  const card = gadget.locator('.recruit-item', { hasText: '今晚深渊' })
  await card.click()
  await button('管理木木打野').click()
  await button('踢出队伍').click()
  await gadget.getByText('已有成员: (1/3)').waitFor()
  await order({ path: '/genshinRecruit/finish', status: -5, message: '稍后再试', times: 1 })
  await button('组队完毕').click()
  await button('确定').click()
  await gadget.getByText('稍后再试').waitFor()
  await button('组队完毕').click()
  await button('确定').click()
  await button('已结束').waitFor()
  await button('返回').click()
  await card.getByText('已过期').waitFor()
})

test('a change keeps what its form does not show, and waits until it has loaded', async () => {
  const call = callerOf('阿狸不熬夜')
  const team = { gameServer: 1, gameUid: '1', memberCount: 4, type: 2, content: '群里的队', worldLevel: 3 }
  const { data } = await call<{ ysRecruit: GenshinRecruit }>('/genshinRecruit/publish', {
    ...team,
    ysLabelArrayStr: '深境螺旋',
    expireTime: Date.now() + 3_600_000,
    force: 'true',
  })
  const { id } = data.ysRecruit
  await order({ path: '/genshinRecruit/get', status: -5, message: '稍后再试', times: 1 })
  const { gadget, button } = await openPage(`update?id=${id}`, '阿狸不熬夜')
  await button('重试').waitFor()
  expect(await button('确定').count()).toBe(0)
  await button('重试').click()
  await gadget.getByRole('textbox', { name: '组队说明' }).fill('改个时间')
  await button('确定').click()
  await expect
    .poll(
      async () =>
        (await call<{ ysRecruit: GenshinRecruit }>('/genshinRecruit/get', { recruitId: id })).data.ysRecruit,
    )
    .toMatchObject({ content: '改个时间', type: 2, memberCount: 4 })
})

test('a player shows characters on a card; others can only look', async () => {
  const page = await open('genshin_cards.html#/', { as: '阿狸不熬夜' })
  const { gadget } = page
  const button = (name: string | RegExp) => gadget.getByRole('button', { name, exact: true })
  await gadget.locator('li').first().waitFor()
  const owned = await gadget.locator('li').count()
  await shot(page, 'genshin-card')
  await button('隐藏').click()
  await button('显示').waitFor()
  await gadget.getByText('修改').last().click()
  await gadget.getByRole('button', { name: /^我有/ }).first().click()
  await shot(page, 'genshin-roles')
  await button('返回').click()
  await expect.poll(() => gadget.locator('li').count()).toBe(owned + 1)

  const other = await open(`genshin_cards.html#/genshin/handbook/role?otherUid=${uidOf('阿狸不熬夜')}`, {
    as: '老K',
  })
  await other.gadget.locator('li').first().waitFor()
  expect(await other.gadget.getByRole('button', { name: /^(?:我有|已有)/ }).count()).toBe(0)

  // The service leaves out what it has nothing for.
  await other.page.route('**/genshinItem/listV2', (route) =>
    route.fulfill({ headers: { 'access-control-allow-origin': '*' }, json: { status: 0, data: {} } }),
  )
  await other.gadget.evaluate(() => void (location.hash = '#/genshin/cards'))
  await other.gadget.getByText('暂无角色').waitFor()
})
