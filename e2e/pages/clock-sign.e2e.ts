import { expect, test } from 'vitest'
import { hold, startGadget } from '../harness/gadget'

const { open, order, callerOf, shot } = await startGadget()
const ISLAND = 'islandId=1001'
const OWNER = '阿狸不熬夜'

async function openPage(route: string, as = OWNER, theme?: 'theme-light') {
  const opened = await open(`clock_sign.html#/${route}`, { as, theme })
  const { gadget } = opened
  const button = (name: string | RegExp) => gadget.getByRole('button', { name, exact: true })
  return { ...opened, button, row: (name: string) => gadget.locator('.ki-row', { hasText: name }) }
}

test('a manager starts a daily task for three members, two clock in, the statistics name the third', async () => {
  const page = await openPage(`?${ISLAND}`)
  const { gadget, button, row } = page
  await gadget.getByText('每天练枪半小时').waitFor()
  await shot(page, 'clock-list')
  await button('发布打卡').click()
  await button('发布').click()
  await gadget.getByText('标题不能为空').waitFor()
  await gadget.getByPlaceholder('输入打卡标题').fill('三人早训')
  await gadget.getByRole('tab', { name: '每日打卡' }).click()
  await gadget.getByRole('switch', { name: '特定人员参加' }).click()
  await row('选择人员').click()
  for (const name of ['木木打野', '七海Nana', '老K']) await button(name).last().click()
  await button('确认').click()
  await row('已选3人').waitFor()
  for (const bound of ['开始时间', '结束时间']) {
    await row(bound).click()
    await gadget.getByRole('dialog').getByRole('button', { name: '确认' }).click()
    await gadget.getByRole('dialog').waitFor({ state: 'detached' })
  }
  expect(await gadget.getByPlaceholder('输入打卡标题').inputValue()).toBe('三人早训')
  await shot(page, 'clock-create')
  await order({ path: '/islandGadget/clockin/{islandId}/create', status: -5, message: '稍后再试', times: 1 })
  await button('发布').click()
  await gadget.getByText('稍后再试').waitFor()
  await button('发布').dblclick()
  await gadget.getByRole('heading', { name: '三人早训' }).waitFor()
  const taskId = new URL(gadget.url().replace('#/', '')).searchParams.get('id')!

  const member = await openPage(`?path=detail&id=${taskId}`, '木木打野', 'theme-light')
  await member.button('打卡').dblclick()
  await member.button('已打卡').waitFor()
  await member.gadget.getByText('我的排名：1').waitFor()
  await shot(member, 'clock-detail-light')
  // Who has clocked in on the phone meanwhile sees it here too.
  const second = await openPage(`detail?id=${taskId}`, '老K')
  await second.button('打卡').waitFor()
  await callerOf('老K')(`/islandGadget/clockin/${taskId}`)
  await second.button('打卡').click()
  await second.button('已打卡').waitFor()

  await button('查看打卡统计').click()
  await button('某天未打卡情况').click()
  await button('确定').click()
  await gadget.getByText('请输入开始时间').waitFor()
  await row('选择日期').click()
  await gadget.getByRole('dialog').getByRole('button', { name: '确认' }).click()
  await shot(page, 'clock-condition')
  await button('确定').click()
  await row('七海Nana').waitFor()
  expect(await gadget.locator('.ki-row').count()).toBe(1)
  await shot(page, 'clock-result')

  const others = await openPage(`detail?id=${taskId}`, '柚子汽水')
  await others.button('打卡').click()
  await others.gadget.getByText('仅限特定人员参加').waitFor()
})

test('a long habit shows its days, can be edited only once it has loaded, and deleted', async () => {
  const page = await openPage(`?${ISLAND}`)
  const { gadget, button } = page
  await gadget.getByText('每天练枪半小时').click()
  await button('更多').waitFor()
  expect(await gadget.locator('.day-grid li').count()).toBe(28)
  await shot(page, 'clock-detail')
  await button('更多').click()
  await expect.poll(() => gadget.locator('.day-grid li').count()).toBe(40)
  // The detail asks for the task again; only the form's own request is to fail.
  const isBack = gadget.page().waitForResponse(/\/clockin\/\d+\/task(\?|$)/)
  await button('返回').click()
  await isBack
  await order({ path: '/islandGadget/clockin/{taskId}/task', status: -5, message: '稍后再试', times: 1 })
  await button('编辑打卡').click()
  await gadget.getByText('加载失败').waitFor()
  expect(await button('保存').count()).toBe(0)
  await button('重试').click()
  await expect.poll(() => gadget.getByPlaceholder('输入打卡标题').inputValue()).toBe('每天练枪半小时')
  await button('删除').click()
  await button('确定').click()
  await gadget.getByText('已删除').waitFor()
  await gadget.getByText('周末开荒签到').waitFor()
  await gadget.getByText('每天练枪半小时').waitFor({ state: 'detached' })
})

test('the owner names who may create tasks, and sees what the service has refused', async () => {
  const page = await openPage(`?${ISLAND}`)
  const { gadget, button, row } = page
  await button('创建权限 >').click()
  await row('木木打野').waitFor()
  await order({
    path: '/islandGadget/clockin/{islandId}/permission/remove',
    status: -5,
    message: '稍后再试',
    times: 1,
  })
  await row('木木打野').getByRole('button', { name: '移除创建权限' }).click()
  await gadget.getByText('稍后再试').waitFor()
  await row('木木打野').waitFor()
  await row('指定人员').click()
  const release = await hold(page.page, '/islandGadget/clockin/1001/permission/add')
  await row('老K').getByRole('button', { name: '加入' }).click()
  await row('老K').getByRole('button', { name: '移除' }).waitFor()
  await shot(page, 'clock-rights')
  // Whoever doesn't wait for the answer finds the member in the list all the same.
  const isBack = page.page.waitForResponse(/permissions$/)
  await button('返回').click()
  await isBack
  release()
  await row('老K').waitFor()
  await expect
    .poll(
      async () =>
        (await callerOf('老K')<{ hasPermission: boolean }>('/islandGadget/clockin/1001/hasPermission')).data,
    )
    .toEqual({ hasPermission: true })
})
