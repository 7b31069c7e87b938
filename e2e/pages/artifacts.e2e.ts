import { expect, test } from 'vitest'
import { startGadget } from '../harness/gadget'

const { accounts, open, shot } = await startGadget()
const FIRST = '阿狸不熬夜'

async function openAdviser(theme?: 'theme-light' | 'theme-dark') {
  const { uid } = accounts.find(({ nickName }) => nickName === FIRST)!
  const opened = await open(`holy_relic.html#/?otherUid=${uid}`, { as: FIRST, theme })
  const { gadget } = opened
  const button = (name: string | RegExp) => gadget.getByRole('button', { name })
  const choose = async (row: string, option: string) => {
    await button(row).click()
    await gadget.getByRole('option', { name: option }).click()
    await button('确认').click()
    await gadget.getByRole('listbox').waitFor({ state: 'detached' })
  }
  return { ...opened, button, choose }
}

test('a piece is rated by its set and its main attribute', async () => {
  const { gadget, button, choose } = await openAdviser()
  await choose('圣遗物位置', '空之杯')
  await choose('* 主属性', '冰元素伤害加成')
  await choose('圣遗物位置', '时之沙')
  // Sands have no eighth attribute.
  await button('* 主属性 请选择').waitFor()
  await button('查看结果').click()
  await gadget.getByText('请选择一个主属性进行输入').waitFor()
  await choose('* 主属性', '元素充能效率')
  await choose('圣遗物套装名称', '翠绿之影')
  await button('查看结果').click()
  await gadget.getByText('套装与主属性均符合下列角色，可以培养').waitFor()
  expect(await gadget.locator('.roles li').allTextContents()).toHaveLength(2)
  await gadget.getByText('已拥有').first().waitFor()
})

test.runIf(process.env.KIVO_SHOTS)('looks', async () => {
  for (const theme of ['theme-dark', 'theme-light'] as const) {
    const opened = await openAdviser(theme)
    await opened.choose('圣遗物位置', '时之沙')
    await shot(opened, `artifacts-${theme}-form`)
    await opened.choose('* 主属性', '攻击力')
    await opened.choose('圣遗物套装名称', '战狂')
    await opened.button('查看结果').click()
    await opened.gadget.getByText('已拥有').first().waitFor()
    await opened.page.waitForTimeout(300)
    await shot(opened, `artifacts-${theme}-result`)
  }
})
