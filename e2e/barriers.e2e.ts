/*
 * Leads one running client through its main views, once in the light and once in the dark look,
 * and expects the barrier check to find nothing in any of them. All steps share a single page, and
 * many begin where the one before ended, so the order of `VIEWS` is part of the test.
 */
import { expect, test } from 'vitest'
import { frameStands, listed, startKivo } from './harness'
import { barriers } from './harness/barriers'

/**
 * Started once for both looks; whatever the first run leaves open or changed is there for the
 * second.
 */
const kivo = await startKivo()
const { page } = await kivo.open('阿狸不熬夜')

const go = (path: string) => page.evaluate((path) => void (location.hash = path), path)
const enter = (channel: string) => listed(page, channel).locator('.title').first().click()
const settings = page.getByRole('dialog', { name: '设置', exact: true })
const openSettings = () => page.getByRole('button', { name: '我的设置' }).click()
const closeWindow = async () => {
  await page.getByRole('button', { name: '关闭 ESC' }).click()
  // Waits until the window is out of the document, so that it can't catch the next click.
  await page.locator('.menu-window').waitFor({ state: 'detached' })
}

async function openGadget(name: string, heading: string) {
  await go('/channel/1001')
  await enter(name)
  // The gadget loads in a frame of its own; its button shows that the content has come, not just
  // the frame.
  await page.frameLocator('iframe[name=gadget]').getByRole('button', { name: heading }).waitFor()
  await frameStands(page)
}

/**
 * String keys keep the order in which they are written. 'a post' needs the island that 'a channel'
 * opened, 'the voice settings' needs the window from 'the profile', and 'its roles' needs the
 * management window.
 */
const VIEWS = {
  'a channel': async () => {
    await go('/channel/1001')
    await enter('冒险大厅')
    await page.getByRole('log', { name: '消息' }).locator('.msg-item').first().waitFor()
    await page.locator('.member-list .member').first().waitFor()
  },
  'a post': async () => {
    await enter('攻略帖子')
    await page.locator('.article-item', { hasText: '潮汐钟楼四人攻略' }).click()
    await page.locator('.quick-view .comment-item').first().waitFor()
  },
  'private messages': async () => {
    // The post from the step before is still open in its quick view.
    await page.keyboard.press('Escape')
    await go(`/channel/chat/${kivo.accountOf('木木打野').uid}`)
    await page.getByRole('log', { name: '私信' }).locator('.msg-item').first().waitFor()
  },
  'the profile': async () => {
    await openSettings()
    await settings.getByRole('textbox', { name: '昵称' }).waitFor()
  },
  'the voice settings': async () => {
    await settings.getByRole('button', { name: '语音设置' }).click()
    await settings.getByRole('slider', { name: '输入音量' }).waitFor()
  },
  'the management of an island': async () => {
    // Closes the settings, which the two steps before have left open.
    await closeWindow()
    await go('/channel/1001')
    await page.getByRole('button', { name: '更多' }).first().click()
    await page.getByText('群管理').click()
    await page.getByRole('textbox', { name: /^名称/ }).waitFor()
  },
  'its roles': async () => {
    await page.getByRole('button', { name: '权限与身份组' }).click()
    await page.getByRole('button', { name: '创建身份组' }).waitFor()
  },
  'the lottery': async () => {
    await closeWindow()
    await openGadget('群抽奖', '发起抽奖')
  },
  'the votes': () => openGadget('群投票', '发起投票'),
}

test.each(['亮白模式', '暗黑模式'])(
  'in %s nothing keeps people who listen, or see little, from what everybody uses most',
  async (look) => {
    await openSettings()
    await settings.getByRole('button', { name: '外观设置' }).click()
    await settings.getByRole('radio', { name: look }).click()
    await closeWindow()
    for (const [view, open] of Object.entries(VIEWS)) {
      await open()
      // `soft` lets the walk go on after a finding, so one run names all views with barriers.
      // `page.frame` gives null while no gadget is open.
      expect.soft(await barriers(page.mainFrame(), page.frame('gadget')), view).toEqual([])
    }
    // The last view leaves its gadget open; the next look should not start with it.
    await page.getByRole('button', { name: '关闭应用' }).click()
  },
)
