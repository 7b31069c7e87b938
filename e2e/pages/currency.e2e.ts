import { expect, test } from 'vitest'
import { createCaller } from '../../dev/service/caller'
import { startGadget } from '../harness/gadget'

const { service, accounts, open, shot } = await startGadget()
const OWNER = '阿狸不熬夜'
const MEMBER = '老K'
const ISLAND = 'islandId=1001'

const callerOf = (name: string) =>
  createCaller(
    service.origin,
    accounts.find(({ nickName }) => nickName === name)!,
  )
const total = async () => {
  const { data } = await callerOf(OWNER)<{ pointsInfo: { totalPoint: number } }>('/kivo/points/base-info', {
    islandId: 1001,
  })
  return data.pointsInfo.totalPoint
}

async function openPage(route: string, as = OWNER) {
  const opened = await open(`currency.html#/${route}`, { as })
  const { gadget } = opened
  const button = (name: string | RegExp) => gadget.getByRole('button', { name, exact: true })
  return { ...opened, button, dialog: gadget.getByRole('dialog') }
}

test('a member sends points once, and finds the transfer with its fee in the bill', async () => {
  const before = await total()
  const page = await openPage(`user-home?${ISLAND}`, MEMBER)
  const { gadget, button } = page
  await gadget.getByText('如何获得积分').waitFor()
  await shot(page, 'currency-home')
  await button('转账给群友').click()
  await gadget.getByText('木木打野').click()
  await gadget.getByPlaceholder('输入转账数量').fill('25')
  await gadget.getByText('手续费10%（2云币）').waitFor()
  await button('转账').dblclick()
  await gadget.getByText('转账成功').waitFor()
  await gadget.getByRole('heading', { name: '选择对象' }).waitFor()
  await button('返回').click()
  await button(/^\d+ 云币$/).click()
  await gadget.getByText('（手续费2云币 10%）').waitFor()
  expect(await gadget.getByText('手续费').count()).toBe(1)
  await shot(page, 'currency-bill')
  expect(await total()).toBe(before)
})

test('a manager changes rules and pool; refused and failed changes leave them as they are', async () => {
  const before = await total()
  const page = await openPage(`setting?${ISLAND}`)
  const { gadget, button, dialog } = page
  await gadget.getByText('积分概览').waitFor()
  await shot(page, 'currency-setting')
  await button('增发待发放积分').click()
  await dialog.getByRole('spinbutton').fill('500')
  await dialog.getByRole('button', { name: '确认' }).click()
  await dialog.waitFor({ state: 'detached' })
  expect(await total()).toBe(before + 500)

  await gadget.getByRole('tab', { name: '功能设置' }).click()
  await button(/^签到获得积分/).click()
  await gadget.getByLabel('触发关键词').fill('打卡')
  await gadget.getByText('打卡').last().waitFor()
  await shot(page, 'currency-sign')
  await button('保存').click()
  await button(/^签到获得积分/).click()
  await expect.poll(() => gadget.getByLabel('触发关键词').inputValue()).toBe('打卡')
  await button('返回').click()

  // Without the stored rules there is nothing that could be saved over them.
  await fetch(`${service.origin}/dev/fault`, {
    method: 'POST',
    body: JSON.stringify({ path: '/kivo/points/base-info', status: -1, message: '稍后再试', times: 1 }),
  })
  const fresh = await openPage(`setting-sign?${ISLAND}`)
  await fresh.button('重试').waitFor()
  expect(await fresh.button('保存').count()).toBe(0)
  await fresh.button('重试').click()
  await expect.poll(() => fresh.gadget.getByLabel('触发关键词').inputValue()).toBe('打卡')
})

test('an island opens its system in four steps', async () => {
  const { gadget, button } = await openPage('setting?islandId=1002', '木木打野')
  await button('开启积分系统').click()
  await button('下一步').click()
  await gadget.getByText('积分名称不能为空').waitFor()
  await gadget.getByPlaceholder('输入积分名称（最多5个汉字）').fill('车票')
  for (const heading of ['邀请积分机器人', '配置积分功能', '选择成员签到/查询频道']) {
    await button('下一步').click()
    await gadget.getByRole('heading', { name: heading }).waitFor()
  }
  await gadget.getByRole('radio').first().click()
  await button('开启积分系统').click()
  await gadget.getByText('车票').first().waitFor()
  await gadget.getByText('积分概览').waitFor()
})

test('a role names the managers; what a member earns stands in both bills', async () => {
  const managers = await openPage(`setting-point-manager?${ISLAND}`)
  await managers.gadget.getByRole('switch', { name: '攻略组' }).click()
  await managers.button('确定').click()
  await expect.poll(() => managers.calls.some(([operation]) => operation === 'kivo.closePage')).toBe(true)

  const member = callerOf(MEMBER)
  const { data } = await member<{ pointsConfig: { cmdChannelId: number; siKeyword: string } }>(
    '/kivo/points/base-info',
    { islandId: 1001 },
  )
  const { cmdChannelId, siKeyword } = data.pointsConfig
  const said = { content: siKeyword, type: 1, tk: 'sign-in' }
  await callerOf(OWNER)(`/island/v4/islands/1001/channels/${cmdChannelId}/update`, {
    allow: (1 << 10).toString(16),
  })
  await member(`/island/v4/channels/${cmdChannelId}/messages/send`, said)

  const own = await openPage(`detailed?${ISLAND}`, MEMBER)
  const all = await openPage(`detailed-island?${ISLAND}`, '七海Nana')
  await own.gadget.getByText('+3', { exact: true }).first().waitFor()
  await all.gadget.getByText('+3', { exact: true }).first().waitFor()
  await all.button('筛选').click()
  await all.gadget.getByText('按类型筛选').click()
  await all.gadget.getByText('转账', { exact: true }).click()
  await all.gadget.getByText('按操作筛选：转账').waitFor()
  await expect.poll(() => all.gadget.getByText('签到', { exact: true }).count()).toBe(0)
  await shot(all, 'currency-island-bill')
})
