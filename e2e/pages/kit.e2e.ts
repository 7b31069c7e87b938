import { expect, test } from 'vitest'
import { startGadget } from '../harness/gadget'

const { service, open, shot } = await startGadget()
const ME = '阿狸不熬夜'

const order = (door: string, body: object) =>
  fetch(service.origin + door, { method: 'POST', body: JSON.stringify(body) })

async function openGallery(options: Parameters<typeof open>[1] = {}, path = 'gallery.html#/') {
  const opened = await open(path, { as: ME, ...options })
  const { gadget, page } = opened
  await gadget.getByRole('heading').first().waitFor()
  const button = (name: string) => gadget.getByRole('button', { name, exact: true })
  const dialog = gadget.getByRole('dialog')
  return {
    ...opened,
    button,
    dialog,
    /** Opens something and answers it, with the keyboard where `keys` are given. */
    async choose(opener: string, keys: string[] = []) {
      await button(opener).click()
      await dialog.waitFor()
      for (const key of keys) await page.keyboard.press(key)
    },
    answer: async () => JSON.parse((await gadget.locator('output').textContent()) || 'null') as unknown,
  }
}

test('what opens over a page gives its answer, keeps wrong input and goes with the route', async () => {
  const { gadget, page, choose, answer, button, dialog } = await openGallery()

  await choose('showModal', ['Enter'])
  await expect.poll(answer).toEqual({ confirm: true })
  await choose('openKiActionSheet', ['Escape'])
  await expect.poll(answer).toEqual({ tapIndex: -1 })
  await choose('showActionSheet')
  await button('兽人').click()
  await expect.poll(answer).toEqual({ tapIndex: 2 })

  await choose('openKiModal, inputs', ['Enter'])
  await gadget.getByText('请填写名称').waitFor()
  await page.keyboard.type('徽章')
  await page.keyboard.press('Enter')
  await expect.poll(answer).toEqual({
    confirm: true,
    promptList: [
      { title: '名称', value: '徽章' },
      { title: '数量', type: 'number' },
    ],
  })
  // Markup from a caller can't act.
  await choose('showPopupNotice')
  expect(await dialog.locator('b').textContent()).toBe('三次')
  expect(await dialog.locator('[onerror]').count()).toBe(0)
  await dialog.click()
  await dialog.waitFor({ state: 'detached' })

  await choose('openCityPicker')
  await gadget.getByRole('listbox').first().press('PageDown')
  await gadget.getByRole('option', { name: '大连' }).click()
  await expect
    .poll(() => gadget.getByRole('option', { selected: true }).allTextContents())
    .toEqual(['辽宁', '大连'])
  await button('确认').click()
  await expect.poll(answer).toEqual({ confirm: true, value: ['辽宁', '大连'] })
  await choose('openHeightPicker')
  await gadget.getByRole('option', { name: '175cm', selected: true }).waitFor()
  await page.evaluate(() => frames[0]!.location.replace('#/list'))
  await dialog.waitFor({ state: 'detached' })
})

test('a list loads on, refreshes, and is as it was when one comes back', async () => {
  const { gadget, calls } = await openGallery({}, 'gallery.html#/list')
  const members = gadget.locator('.member')
  const box = gadget.locator('.load-more-list')
  await expect.poll(() => members.count()).toBeGreaterThan(9)
  await box.evaluate((element) => (element.scrollTop = element.scrollHeight))
  await expect.poll(() => members.count()).toBe(20)
  await gadget.getByText('没有更多了').waitFor()

  const place = await box.evaluate((element) => (element.scrollTop = 300))
  await members.nth(6).click()
  await gadget.getByRole('heading', { level: 2 }).waitFor()
  await gadget.getByRole('button', { name: '返回' }).click()
  await members.first().waitFor()
  expect(await box.evaluate((element) => element.scrollTop)).toBe(place)

  await order('/dev/fault', { path: '/g/v1/island/web/members', status: -1, message: '稍后再试' })
  await gadget.getByRole('button', { name: '刷新' }).press('Enter')
  const failure = gadget.getByText('请求数据出错，请点击重试')
  await failure.click()
  await failure.waitFor({ state: 'detached' })
  // The page where this one began has nothing behind it.
  await gadget.getByRole('button', { name: '返回' }).click()
  await expect.poll(() => calls.at(-1)?.[0]).toBe('kivo.closePage')
})

test('whatever the service answers, nobody is signed out of the client', async () => {
  const stored = (page: Awaited<ReturnType<typeof open>>['page']) =>
    page.evaluate(() => ['token', 'uid'].map((key) => localStorage.getItem(key)))
  const path = '/minappV2/getUserInfoByToken'
  await (await openGallery()).gadget.getByText(ME).waitFor()
  for (const fault of [{ drop: true }, { status: -1003 }, { status: 0 }]) {
    await order('/dev/fault', { path, ...fault })
    const { page, gadget } = await openGallery()
    await gadget.getByText('未登录').first().waitFor()
    expect(await stored(page)).toEqual([expect.stringMatching(/^kv/), '10001'])
    await page.context().close()
  }
})

test.runIf(process.env.KIVO_SHOTS)('looks', { timeout: 300_000 }, async () => {
  for (const theme of ['theme-dark', 'theme-light'] as const) {
    const opened = await openGallery({ theme })
    await shot(opened, `gadget-${theme}`)
    for (const name of await opened.gadget
      .locator('.openers')
      .first()
      .getByRole('button')
      .allTextContents()) {
      if (['toast', 'showLoading'].includes(name.trim())) continue
      await opened.choose(name.trim())
      await opened.page.waitForTimeout(300)
      await shot(opened, `gadget-${theme}-${name.trim()}`)
      await (name.includes('showModal')
        ? opened.button('取消').click()
        : opened.page.keyboard.press('Escape'))
      await opened.dialog.waitFor({ state: 'detached' })
    }
  }
})
