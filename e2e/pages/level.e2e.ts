import { expect, test } from 'vitest'
import { startGadget } from '../harness/gadget'

const { accounts, open, order, shot } = await startGadget()
const ISLAND = 'islandId=1001'
const OWNER = '阿狸不熬夜'

async function openPage(route: string, as = OWNER, theme?: 'theme-light') {
  const opened = await open(`level.html#/${route}`, { as, theme })
  const { gadget } = opened
  const button = (name: string | RegExp) => gadget.getByRole('button', { name, exact: true })
  return { ...opened, button, row: (name: string) => gadget.locator('.ki-row', { hasText: name }) }
}

test('a manager renames a title and switches a task off; a member and the ranking follow', async () => {
  const { uid } = accounts.find(({ nickName }) => nickName === '木木打野')!
  const card = await openPage(`exp-tasks?${ISLAND}&otherUid=${uid}`, '木木打野')
  await card.row('发布帖子').waitFor()
  await card.row('在文字频道发言').getByText('已完成').waitFor()
  const level = (await card.gadget.locator('.level-badge img').first().getAttribute('alt'))!
  await shot(card, 'level-card')

  const page = await openPage(`?${ISLAND}`)
  const { gadget, button, row } = page
  await button('自定义等级称号').click()
  await button(`编辑${level}称号`).click()
  await gadget.getByRole('dialog').getByRole('textbox').fill('五个汉字了')
  await button('确定').click()
  await gadget.getByText('字数超出4个汉字，8个字母').waitFor()
  await gadget.getByRole('dialog').getByRole('textbox').fill('夜行者')
  await order({ path: '/island/v3/islands/{islandId}/config/rank/update', status: -5, message: '称号不可用' })
  await button('确定').click()
  await gadget.getByText('称号不可用').waitFor()
  await button('确定').click()
  await gadget.getByRole('cell', { name: '夜行者' }).waitFor()
  await shot(page, 'level-titles')
  await button('返回').click()
  await button('自定义经验获取方式').click()
  await order({
    path: '/island/v3/islands/{islandId}/config/exp/update',
    status: -5,
    message: '没有权限',
    times: 1,
  })
  const posts = row('发布帖子').getByRole('switch')
  // That of the refused title has gone.
  await gadget.getByText('更新失败').waitFor({ state: 'detached' })
  await posts.click()
  await gadget.getByText('更新失败').waitFor()
  await expect.poll(() => posts.getAttribute('aria-checked')).toBe('true')
  await posts.click()
  await shot(page, 'level-tasks')

  await expect
    .poll(async () => {
      const again = await openPage(`exp-tasks?${ISLAND}&otherUid=${uid}`, '木木打野', 'theme-light')
      await again.gadget.getByText('夜行者').first().waitFor()
      return again.row('发布帖子').count()
    })
    .toBe(0)
  await card.button('等级排行榜').click()
  await card.gadget.locator('.podium .level-badge').nth(2).waitFor()
  await shot(card, 'level-ranking')
})

test('the system is switched off and on, and a placeholder says what is to come', async () => {
  const { gadget, button } = await openPage(`?${ISLAND}`)
  await button('关闭系统').click()
  await button('立即开启').dblclick()
  await button('关闭系统').waitFor()
  expect(await gadget.getByText('自定义等级称号').count()).toBe(1)
  const place = await open('chat_gpt.html#/gril')
  await place.gadget.getByRole('heading', { name: '群应用' }).waitFor()
})
