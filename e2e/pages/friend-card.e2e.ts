import { expect, test } from 'vitest'
import { startGadget } from '../harness/gadget'

const { open, order, callerOf, shot } = await startGadget()
const SC = '/kivo/social-card'
const refuseOnce = (path: string, message = '稍后再试') =>
  order({ path: SC + path, status: -5, message, times: 1 })

type Theme = 'theme-light' | 'theme-dark'
async function openPage(route: string, as: string, theme?: Theme) {
  const opened = await open(`friend_card.html#/${route}`, { as, theme })
  const { gadget } = opened
  const button = (name: string | RegExp) => gadget.getByRole('button', { name, exact: true })
  const toggle = (name: string) => gadget.getByRole('switch', { name, exact: true })
  return { ...opened, button, toggle, row: (name: string) => gadget.locator('.ki-row', { hasText: name }) }
}

test('an owner opens friend cards, passes one hidden and rejects the other', async () => {
  const islandId = 1002
  const owner = callerOf('木木打野')
  await refuseOnce('/base-info')
  const page = await openPage(`?islandId=${islandId}`, '木木打野')
  const { gadget, button, toggle, row } = page
  await gadget.getByText('加载失败').waitFor()
  expect(await button('立即开启').count()).toBe(0)
  await button('重试').click()
  await shot(page, 'cards-closed')
  await button('立即开启').click()

  // What is chosen stays while a question is written.
  await toggle('身高').click()
  await shot(page, 'cards-create-1')
  await button('创建自定义介绍').click()
  await button('确定').click()
  await gadget.getByText('标题不能为空').waitFor()
  await gadget.getByPlaceholder('请输入（32字以内）').fill('常玩的位置？')
  await shot(page, 'cards-question')
  await button('确定').click()
  await row('常玩的位置？').waitFor()
  expect(await toggle('身高').getAttribute('aria-checked')).toBe('false')
  await button('下一步').click()
  await toggle('常玩的位置？').click()
  expect(await toggle('身高').count()).toBe(0)
  expect(await toggle('性别').isDisabled()).toBe(true)
  await shot(page, 'cards-create-2')
  // A double click skips no step.
  await button('下一步').dblclick()
  await button(/自定义价格/).click()
  await gadget.getByRole('dialog').getByRole('button', { name: '确定' }).click()
  await gadget.getByText('请输入1-9999的数字').waitFor()
  await gadget.getByPlaceholder('请输入铃钱数量，1-9999').fill('88')
  await gadget.getByRole('dialog').getByRole('button', { name: '确定' }).click()
  await gadget.getByText('88铃钱（8.8元）').waitFor()
  await shot(page, 'cards-create-3')
  await button('下一步').click()
  await shot(page, 'cards-create-4')
  // That of the first refusal has gone.
  await gadget.getByText('稍后再试').waitFor({ state: 'detached' })
  await refuseOnce('/config/first-submit-template/edit')
  await button('下一步').click()
  await gadget.getByText('稍后再试').waitFor()
  await button('下一步').dblclick()
  await gadget.getByText('开启成功').waitFor()
  await shot(page, 'cards-opened')
  await button('自由探索').click()
  await row('88铃钱').waitFor()
  const { data } = await owner<{ template: object }>(`${SC}/config/first-submit-template/info`, { islandId })
  expect(data.template).toMatchObject({
    birth: 1,
    height: 0,
    hobby: 0,
    customIntroJson: [{ question: '常玩的位置？', required: true }],
  })

  for (const [name, wechat] of [
    ['柚子汽水', 'yuzu_88'],
    ['七海Nana', 'nana_77'],
    ['阿狸不熬夜', 'third_66'],
  ] as const) {
    const cardJson = JSON.stringify({ gender: 0, age: 24, wechat, birthMonth: 11, birthDay: 21 })
    await callerOf(name)(`${SC}/cards/submit`, { islandId, cardJson })
  }
  const next = async () =>
    (await owner<{ card: { nickName: string } | null }>(`${SC}/cards/audit/next`, { islandId })).data.card
  await gadget.evaluate(() => location.reload())
  await button(/待审核/).click()
  await gadget.getByText('yuzu_88').waitFor()
  await gadget.getByText('射手座').waitFor()
  await button('通过').click()
  await toggle('隐藏交友卡').click()
  await gadget.getByLabel('红娘点评').fill('声音好听')
  await shot(page, 'cards-confirm')
  // Nothing becomes public before what hides it is stored.
  for (const path of ['/cards/edit-extra-field/by-matchmaker', '/cards/set-hidden']) {
    await refuseOnce(path, `没有保存：${path}`)
    await button('通过').click()
    await gadget.getByText(`没有保存：${path}`).waitFor()
    expect(await next()).toMatchObject({ nickName: '柚子汽水', hidden: 0 })
    expect(await toggle('隐藏交友卡').getAttribute('aria-checked')).toBe('true')
  }
  // Taken back after a save without an answer, a switch is sent as it stands.
  for (const hidden of [1, 0]) {
    await order({ path: `${SC}/cards/set-hidden`, instead: 'nothing' })
    await button('通过').click()
    await expect.poll(next).toMatchObject({ hidden })
    await expect.poll(() => button('通过').getAttribute('class')).not.toContain('loading')
    await toggle('隐藏交友卡').click()
  }
  // The card is passed, but the answer gets lost. Nobody has looked at the next one.
  await order({ path: `${SC}/cards/audit/act`, instead: 'nothing' })
  await button('通过').dblclick()
  await gadget.getByText('nana_77').waitFor()
  const { data: cards } = await owner<{ list: object[] }>(`${SC}/cards`, { islandId })
  expect(cards.list).toMatchObject([{ nickName: '柚子汽水', hidden: 1, matchmakerComment: '声音好听' }])

  await button('拒绝').click()
  await gadget.getByPlaceholder('选填，最多32个字').fill('请换一张照片')
  await gadget.getByRole('dialog').getByRole('button', { name: '确认' }).click()

  // A card that another manager has hidden and passed meanwhile doesn't become public.
  await gadget.getByText('third_66').waitFor()
  await button('通过').click()
  await gadget.getByLabel('红娘点评').waitFor()
  type Waiting = { card: { id: number; cardId: number; ver: number } }
  const { card } = (await owner<Waiting>(`${SC}/cards/audit/next`, { islandId })).data
  const { id: auditId, cardId, ver } = card
  await owner(`${SC}/cards/set-hidden`, { cardId, hidden: 1 })
  await owner(`${SC}/cards/audit/act`, { islandId, auditId, ver, passed: 1 })
  await button('通过').click()
  await gadget.getByText('该交友卡已被其他管理员处理，或已更新').waitFor()
  await gadget.getByText('没有待审核的交友卡').waitFor()
  const { data: passed } = await owner<{ list: { nickName: string }[] }>(`${SC}/cards`, { islandId })
  expect(passed.list.find(({ nickName }) => nickName === '阿狸不熬夜')).toMatchObject({ hidden: 1 })
})

test('managers find, change and delete cards', async () => {
  const page = await openPage('manage?islandId=1001', '阿狸不熬夜')
  const { gadget, button } = page
  const items = gadget.locator('.card-item')
  await items.first().waitFor()
  await shot(page, 'cards-manage')
  await button('筛选').click()
  await button('隐藏').click()
  await button('线下见过').waitFor()
  await gadget.getByLabel('最小年龄').fill('20')
  await shot(page, 'cards-filter')
  await gadget.getByRole('dialog').getByRole('button', { name: '筛选' }).click()
  await button('不再筛选20-50').click()
  const hidden = 2
  await expect.poll(() => items.count()).toBe(hidden)
  expect(await items.locator('.hidden').count()).toBe(hidden)

  await items.first().getByRole('button', { name: /^管理/ }).click()
  await button('公开交友卡').click()
  await expect.poll(() => items.locator('.hidden').count()).toBe(hidden - 1)
  await items.first().getByRole('button', { name: /^管理/ }).click()
  await button('限时免费获取微信').click()
  await button('限免3天').click()
  await items.first().getByText('限时免费').waitFor()

  const remove = async () => {
    await items.first().getByRole('button', { name: /^管理/ }).click()
    await button('删除交友卡').click()
    await button('确认').click()
  }
  const name = await items.first().locator('.name').textContent()
  await refuseOnce('/cards/delete-by-island-admin')
  await remove()
  await gadget.getByText('移除失败').waitFor()
  expect(await items.first().locator('.name').textContent()).toBe(name)
  await remove()
  await expect.poll(() => items.count()).toBe(hidden - 1)
})

test('settings are saved once they have loaded, each change by its own call', async () => {
  const page = await openPage('?islandId=1001', '阿狸不熬夜')
  const { gadget, button, toggle, row } = page
  const config = async () =>
    (await callerOf('阿狸不熬夜')<{ config: object }>(`${SC}/base-info`, { islandId: 1001 })).data.config
  await shot(page, 'cards-home')

  await refuseOnce('/config/first-submit-template/info')
  await row('首次填写交友卡信息配置').click()
  await gadget.getByText('加载失败').waitFor()
  expect(await button('保存').count()).toBe(0)
  await button('重试').click()
  await toggle('家乡').click()
  // What another manager switches meanwhile stays.
  type Template = { template: { height: number; hometown: number } }
  const owner = callerOf('阿狸不熬夜')
  const first = async () => {
    const { data } = await owner<Template>(`${SC}/config/first-submit-template/info`, { islandId: 1001 })
    return { height: Number(data.template.height), hometown: Number(data.template.hometown) }
  }
  const before = await first()
  const theirs = { islandId: 1001, height: 1 - before.height, customIntroJson: '[]' }
  await owner(`${SC}/config/first-submit-template/edit`, theirs)
  await button('保存').click()
  await expect.poll(first).toEqual({ height: 1 - before.height, hometown: 1 - before.hometown })

  await row('交友卡模板设置').click()
  await toggle('公司').click()
  await button('修改信息描述').click()
  await gadget.getByPlaceholder('请输入（16字以内）').fill('学历证明')
  await button('确定').click()
  await row('学历证明').waitFor()
  expect(await toggle('公司').getAttribute('aria-checked')).toBe('false')
  await button('保存').click()

  // Looking at the page stores the missing preference; a switch that is flipped meanwhile isn't lost.
  await order({ path: `${SC}/config/edit`, delayMs: 300, times: 1 })
  await row('高级设置').click()
  await toggle('新人引导').waitFor()
  // Another manager has switched the others meanwhile.
  const others = { islandId: 1001, enabledGuideToUploadFigureAlbum: 0 }
  await callerOf('阿狸不熬夜')(`${SC}/config/edit-popularize`, others)
  await toggle('新人引导').click()
  await toggle('只允许特定成员发起私信').click()
  const switched = {
    popularizeAttr: { enabledGuide: false, enabledGuideToUploadFigureAlbum: false, enabledLimitedChat: true },
  }
  await expect.poll(config).toMatchObject({
    company: 0,
    proprietaryInformationTitle: '学历证明',
    exchangeWechatBell: 59_000,
    squarePairIntention: 1,
    ...switched,
  })
  await shot(page, 'cards-promotion')
  await refuseOnce('/config/edit-popularize', '没有保存')
  await toggle('只允许特定成员发起私信').click()
  await gadget.getByText('没有保存').waitFor()
  await expect.poll(() => toggle('只允许特定成员发起私信').getAttribute('aria-checked')).toBe('true')
  await button('返回').click()

  await row('获取微信价格').click()
  await button('990铃钱（99元）').click()
  await row('990铃钱').waitFor()
  await button(/累计收入/).click()
  await row('53.1元').first().waitFor()
  await shot(page, 'cards-income')
})

test.runIf(process.env.KIVO_SHOTS).each<Theme>(['theme-light', 'theme-dark'])(
  'pictures in %s',
  async (theme) => {
    for (const route of [
      '',
      'manage',
      'waitVerify',
      'confirmVerify',
      'modelSet',
      'firstInputSet',
      'promotionSet',
      'incomeStatistic',
      'create',
      'modifyPrivateInfo',
    ]) {
      const page = await openPage(`${route}?islandId=1001`, '阿狸不熬夜', theme)
      await page.gadget.locator('.card').first().waitFor()
      await page.page.waitForLoadState('networkidle')
      await shot(page, `cards-${route || 'home'}-${theme}`)
    }
  },
)

test('a system that is closed offers to open it', async () => {
  const { button, row } = await openPage('?islandId=1001', '阿狸不熬夜')
  await row('关闭系统').click()
  await button('确认').click()
  await button('立即开启').waitFor()
})
