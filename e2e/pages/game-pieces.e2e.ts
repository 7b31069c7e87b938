import { expect, test } from 'vitest'
import { startGadget } from '../harness/gadget'

const { open, shot, order } = await startGadget()

async function openPieces(theme: 'theme-dark' | 'theme-light' = 'theme-dark') {
  const opened = await open('gallery.html#/games', { as: '阿狸不熬夜', theme })
  const { gadget } = opened
  return {
    ...opened,
    button: (name: string) => gadget.getByRole('button', { name, exact: true }),
    answer: async () => JSON.parse((await gadget.locator('output').textContent()) || 'null') as unknown,
    pressed: async () =>
      (await gadget.getByRole('button', { pressed: true }).allTextContents()).map((name) => name.trim()),
  }
}

test('a filter is picked level by level, comes back as it was, and is told once', async () => {
  const { gadget, button, answer, pressed } = await openPieces()
  await button('筛选组队').click()
  await button('B服').click()
  await button('世界 III').click()
  await button('秘境').click()
  await button('圣遗物').click()
  await button('风龙废墟').waitFor()
  expect(await pressed()).toEqual(['B服', '世界 III', '秘境', '圣遗物', '不限'])

  // Another label closes what lies below the last one.
  await button('讨伐').click()
  await button('周常首领').click()
  await button('奔狼领').click()
  expect(await pressed()).toEqual(['B服', '世界 III', '讨伐', '周常首领', '奔狼领'])
  // However often one presses, the view behind stays.
  await button('确定').dblclick()
  const chosen = { gameServer: 2, worldLevel: 3, tagNameStr: '讨伐,周常首领,奔狼领' }
  await expect.poll(answer).toEqual(chosen)

  await button('筛选组队').click()
  await button('奔狼领').waitFor()
  expect(await pressed()).toEqual(['B服', '世界 III', '讨伐', '周常首领', '奔狼领'])
  await button('不限').last().click()
  await button('确定').click()
  await expect.poll(answer).toEqual({ ...chosen, tagNameStr: '讨伐,周常首领' })

  await button('世界等级').click()
  await button('世界 V').click()
  await expect.poll(answer).toEqual({ worldLevel: 5 })
  await button('标签').click()
  await button('闲逛').waitFor()
  await gadget.getByRole('button', { name: '返回' }).click()
  await expect.poll(answer).toBeNull()
})

test('labels that come late or not at all lose nothing that was chosen', async () => {
  const { gadget, page, button, answer, pressed } = await openPieces()
  const labels = '/genshin/label/list'
  await order({ path: '/genshin/label/recently', status: -1, message: '稍后再试' })
  await gadget.getByText('已有标签').click()
  await gadget.getByText('加载失败').waitFor()
  await button('确定').click()
  await expect.poll(answer).toEqual({ tagNameStr: '秘境,圣遗物' })

  await button('标签').click()
  await button('秘境').waitFor()
  await order({ path: labels, delayMs: 1000 })
  const late = page.waitForRequest((request) => request.url().endsWith(labels))
  await button('秘境').click()
  await button('闲逛').click()
  await gadget.getByText('拍照').waitFor()
  await (await late).response()
  // What people call their labels is only text.
  expect(await gadget.locator('.chip img').count()).toBe(0)
  await order({ path: labels, status: -1, message: '稍后再试' })
  await button('拍照').click()
  await button('重试').click()
  await button('庆云顶').waitFor()
  expect(await pressed()).toEqual(['闲逛', '拍照', '不限'])
})

test.runIf(process.env.KIVO_SHOTS)('looks', { timeout: 300_000 }, async () => {
  for (const theme of ['theme-dark', 'theme-light'] as const) {
    const opened = await openPieces(theme)
    const { gadget, button } = opened
    await gadget.getByText('任何内容').waitFor()
    await shot(opened, `game-pieces-${theme}`)
    await gadget.getByText('任何内容').evaluate((heading) => heading.scrollIntoView())
    await shot(opened, `game-pieces-${theme}-hostile`)
    await button('筛选组队').click()
    await button('闲逛').click()
    await button('拍照').waitFor()
    await shot(opened, `game-pieces-${theme}-labels`)
    await order({ path: '/genshin/label/list', status: -1, message: '稍后再试' })
    await button('拍照').click()
    await gadget.getByText('加载失败').waitFor()
    await gadget.getByText('加载失败').evaluate((text) => text.scrollIntoView())
    await shot(opened, `game-pieces-${theme}-failed`)
  }
})
