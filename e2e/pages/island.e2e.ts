import { expect, test } from 'vitest'
import { startGadget } from '../harness/gadget'

const { open, order, callerOf, shot } = await startGadget()
const ISLAND = 'islandId=1001'
const OWNER = '阿狸不熬夜'

async function openPage(route: string, as = OWNER, theme?: 'theme-light') {
  const opened = await open(`island.html#/${route}`, { as, theme })
  const { gadget } = opened
  const button = (name: string | RegExp) => gadget.getByRole('button', { name, exact: true })
  return { ...opened, button, row: (name: string) => gadget.locator('.ki-row', { hasText: name }) }
}
interface Role {
  id: number
  title: string
  color: string
  permission: string
}
const rolesInClient = async () =>
  (await callerOf(OWNER)<{ list: Role[] }>('/island/v3/islands/1001/roles', { islandId: 1001 })).data.list

test('a group is made, coloured and given to two members; the client knows the same rights', async () => {
  const page = await openPage(`group?${ISLAND}`)
  const { gadget, button, row } = page
  await button('+新建身份组').click()
  await button('创建身份组').click()
  await gadget.getByText('请填写身份组名称').waitFor()
  await gadget.getByRole('textbox').fill('夜猫&%组')
  await row('身份颜色').click()
  await gadget.getByRole('textbox', { name: '颜色值' }).fill('ff00a')
  await gadget.getByRole('textbox', { name: '颜色值' }).press('Enter')
  await gadget.getByText('格式不正确').waitFor()
  await gadget.getByRole('textbox', { name: '颜色值' }).fill('ff00aa')
  await gadget.getByRole('textbox', { name: '颜色值' }).press('Enter')
  await shot(page, 'island-color')
  await button('保存').click()
  await gadget.getByRole('switch', { name: '消息管理' }).click()
  await shot(page, 'island-group')
  await button('创建身份组').dblclick()
  await row('夜猫&%组').click()
  await button('身份组成员').click()
  await gadget.getByRole('heading', { name: '夜猫&%组' }).waitFor()
  await button('+添加用户').click()
  for (const name of ['老K', '七海Nana']) await row(name).getByRole('button', { name: '加入' }).click()
  await expect.poll(() => gadget.getByRole('button', { name: '已加入' }).count()).toBe(2)
  await button('返回').click()
  await row('老K').waitFor()
  await shot(page, 'island-group-members')
  // Who takes out several in a row needn't wait for the service.
  await gadget
    .locator('.ki-row button', { hasText: '移除' })
    .evaluateAll((buttons) => buttons.forEach((one) => (one as HTMLElement).click()))
  await gadget.getByText('暂无数据').waitFor()
  await button('返回').click()
  // An address can't hand a group rights that it doesn't have.
  const made = (await rolesInClient()).filter(({ title }) => title === '夜猫&%组')
  expect(made).toEqual([expect.objectContaining({ color: '#FF00AA', permission: (1 << 11).toString(16) })])
  const forged = await openPage(`group/auth?${ISLAND}&groupId=${made[0]!.id}&title=x&permissionRequire=31`)
  await expect.poll(() => forged.gadget.getByRole('textbox').inputValue()).toBe('夜猫&%组')
  expect(await forged.gadget.getByRole('switch', { checked: true }).count()).toBe(1)

  // A right that may have been stored goes again when it is taken back.
  const permission = async () => (await rolesInClient()).find(({ id }) => id === made[0]!.id)!.permission
  const right = forged.gadget.getByRole('switch', { name: '频道管理' })
  await order({ path: '/islandIdentity/{islandId}/roles/{roleId}/edit', instead: 'nothing', times: 2 })
  await right.click()
  await forged.button('确认').click()
  await forged.gadget.getByText('网络连接失败').waitFor()
  expect(await permission()).not.toBe(made[0]!.permission)
  await right.click()
  await forged.button('确认').click()
  await expect.poll(permission).toBe(made[0]!.permission)
})

test('nothing replaces a set of rights before all of it is known', async () => {
  const { uid } = (
    await callerOf('木木打野')<{ webAuthUser: { user: { uid: number } } }>('/minappV2/getUserInfoByToken')
  ).data.webAuthUser.user
  const held = async () =>
    (await callerOf(OWNER)<{ list: Role[] }>(`/islandIdentity/1001/members/${uid}/roles`)).data.list.map(
      ({ id }) => id,
    )
  const before = await held()
  await order({
    path: '/islandIdentity/{islandId}/members/{userId}/roles',
    status: -5,
    message: '稍后再试',
    times: 3,
  })
  const page = await openPage(`group/select?${ISLAND}&uid=${uid}`)
  const { gadget, button } = page
  await gadget.getByText('加载失败').waitFor()
  expect(await button('确认').count()).toBe(0)
  await expect
    .poll(async () => {
      if (await button('重试').isVisible()) await button('重试').click()
      return button('确认').count()
    })
    .toBe(1)
  await gadget.getByRole('button', { name: '团本固定队' }).click()
  await shot(page, 'island-select')
  // What another manager gives meanwhile stays.
  const { list: groups } = (await callerOf(OWNER)<{ list: Role[] }>('/islandIdentity/1001/roles')).data
  const [other] = groups.filter(({ id, title }) => title !== '团本固定队' && !before.includes(id))
  await callerOf(OWNER)(`/islandIdentity/1001/members/${uid}/roles/${other!.id}/grant`)
  // The groups are known to be stored, though the answer gets lost.
  await order({ path: '/islandIdentity/{islandId}/members/{userId}/roles/grants', instead: 'half' })
  await button('确认').dblclick()
  await expect.poll(() => page.calls.map(([operation]) => operation)).toContain('kivo.closePage')
  const chosen = groups.find(({ title }) => title === '团本固定队')!.id
  const isHeld = async () => (await held()).includes(chosen)
  await expect.poll(isHeld).toBe(!before.includes(chosen))
  expect(await held()).toContain(other!.id)

  await order({ path: '/islandIdentity/{islandId}/roles', status: -5, message: '稍后再试', times: 1 })
  const sorting = await openPage(`group/sort?${ISLAND}`)
  await sorting.gadget.getByText('加载失败').waitFor()
  expect(await sorting.button('保存').count()).toBe(0)
})

test('managers find members, keep islands out and read the figures', async () => {
  const page = await openPage(`islanders?${ISLAND}`, OWNER, 'theme-light')
  const { gadget, button, row } = page
  await row('木木打野').waitFor()
  await shot(page, 'island-members')
  // The whole row leads to the member's card, not their name alone.
  await row('木木打野').click({ position: { x: 16, y: 24 } })
  await expect.poll(() => page.calls.at(-1)?.[0]).toBe('kivo.executeScheme')
  await gadget.getByPlaceholder('搜索昵称\\ID').fill('老K')
  await row('木木打野').waitFor({ state: 'detached' })
  await button('管理老K').click()
  await button('移出本群').click()
  await gadget.getByText('请确认是否将ta从该群移除').waitFor()
  // They are out, though the answer gets lost.
  await order({ path: '/island/kick', instead: 'nothing' })
  await gadget.getByRole('dialog').getByRole('button', { name: '确定' }).click()
  await row('老K').waitFor({ state: 'detached' })

  const islands = await openPage(`block-islands?${ISLAND}`)
  await islands.gadget.getByText('暂无封禁').waitFor()
  await islands.button('添加').click()
  await islands.gadget.locator('.ki-row').nth(1).getByRole('button', { name: '封禁' }).click()
  await islands.button('解除').waitFor()
  await islands.button('返回').click()
  await islands.button('解除').click()
  await islands.gadget.getByText('暂无封禁').waitFor()

  const figures = await openPage(`statistic?${ISLAND}`)
  await figures.row('昨日新增成员').getByText('7%').waitFor()
  await shot(figures, 'island-figures')
})

test('the order of channels is saved whole, without the moves of an earlier visit', async () => {
  const channels = await openPage(`channel-sort?${ISLAND}`)
  const titles = () => channels.gadget.locator('.ki-row').allInnerTexts()
  await channels.gadget.locator('.ki-row').first().waitFor()
  const [first, second, ...others] = await titles()
  await channels.button(`下移${first}`).click()
  expect(await titles()).toEqual([second, first, ...others])
  await shot(channels, 'island-channels')
  // Moves that weren't saved end with the visit, also when the order can't be read again.
  const goTo = (view: string) => channels.gadget.evaluate((hash) => void (location.hash = hash), view)
  await goTo(`statistic?${ISLAND}`)
  await channels.row('昨日新增成员').waitFor()
  await order({ path: '/island/info', status: -5, message: '稍后再试', times: 1 })
  await goTo(`channel-sort?${ISLAND}`)
  await channels.gadget.getByText('加载失败').waitFor()
  expect(await channels.button('确定').count()).toBe(0)
  await channels.button('重试').click()
  await expect.poll(titles).toEqual([first, second, ...others])
  await channels.button(`下移${first}`).click()
  await channels.button('确定').click()
  await channels.row('昨日新增成员').waitFor()
  await goTo(`channel-sort?${ISLAND}`)
  await expect.poll(titles).toEqual([second, first, ...others])
})

test('an address that names no view leads to the first one', async () => {
  for (const route of ['', 'nowhere']) {
    const { gadget } = await openPage(`${route}?${ISLAND}`)
    await gadget.getByText(OWNER).first().waitFor()
  }
})
