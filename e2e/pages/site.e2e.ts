import { join } from 'node:path'
import type { BrowserContextOptions, Page } from 'playwright-core'
import { afterAll, afterEach, expect, test } from 'vitest'
import { siteOf } from '../../contract/service-settings'
import { root } from '../../dev/desktop/root'
import { startService } from '../../dev/service'
import { tellBarriers } from '../harness/barriers'
import { connectBrowser, hearErrors } from '../harness/browser'
import { talkTo } from '../harness/service'

const service = await startService({ port: 0 })
const site = siteOf(service.origin)
const browser = await connectBrowser()
const faults: string[] = []

const SIZES = { phone: [390, 844], tablet: [820, 1180], desktop: [1440, 900] } as const
const IPHONE = 'Mozilla/5.0 (iPhone; CPU iPhone OS 17_0 like Mac OS X) AppleWebKit/605.1.15 Mobile/15E148'
const ANDROID = 'Mozilla/5.0 (Linux; Android 14) AppleWebKit/537.36 Chrome/120.0.0.0 Mobile Safari/537.36'
const WECHAT = 'MicroMessenger/8.0.42'

/** Starts a browser of its own for a page of the site; what goes wrong in it fails the file. */
async function open(path: string, options: BrowserContextOptions = {}): Promise<Page> {
  const context = await browser.newContext({ locale: 'zh-CN', reducedMotion: 'reduce', ...options })
  const page = await context.newPage()
  hearErrors(page, (error) => faults.push(`${page.url()}: ${error}`))
  page.on('response', (reply) => {
    if (reply.status() >= 400 && !reply.url().endsWith('/lost'))
      faults.push(`${reply.status()} ${reply.url()}`)
  })
  await page.goto(site + path)
  return page
}
const pathOf = (page: Page) => new URL(page.url()).pathname

afterEach(() => Promise.all(browser.contexts().map((context) => context.close())))
afterAll(async () => {
  await browser.close()
  await service.close()
  expect(faults).toEqual([])
})

const PAGES = {
  home: ['/', '今晚，和谁一起玩？'],
  wall: ['/usercomment/', '他们把社群安在了 Kivo'],
  agreement: ['/agreement/user.html', 'Kivo用户协议'],
  privacy: ['/agreement/privacy.html', 'Kivo隐私政策'],
  lost: ['/lost', '您访问的页面不存在'],
  download: ['/mobile/', '把队友装进口袋'],
  share: ['/mobile/share-spread.html', 'Kivo 基沃'],
  'web-home': ['/web/', '游戏在哪，队友就在哪'],
  about: ['/about-us', '关于我们'],
} as const

test('every page fits a phone, a tablet and a desktop, and names its controls', async () => {
  const page = await open('/')
  for (const [name, [path, heading]] of Object.entries(PAGES)) {
    await page.goto(site + path)
    await page.getByRole('heading', { name: heading, level: 1 }).waitFor()
    for (const [device, [width, height]] of Object.entries(SIZES)) {
      await page.setViewportSize({ width, height })
      const wide = await page.evaluate(() => document.documentElement.scrollWidth - innerWidth)
      expect.soft(wide, `${name} on a ${device}`).toBeLessThanOrEqual(0)
      for (const role of ['link', 'button', 'textbox', 'img'] as const) {
        const nameless = await page.getByRole(role, { name: /^$/ }).count()
        expect.soft(nameless, `${name}: ${role} without a name`).toBe(0)
      }
      if (process.env.KIVO_SHOTS) {
        const picture = `site-${name}-${device}`
        await page.screenshot({ path: join(root, `.cache/shots/${picture}.png`), fullPage: true })
        await tellBarriers(picture, page.mainFrame())
      }
    }
  }
})

test('an address that leads nowhere is explained without any script', async () => {
  const page = await open('/lost', { javaScriptEnabled: false })
  await page.getByRole('button', { name: '下载Kivo' }).focus()
  await page.getByRole('link', { name: 'Windows客户端下载' }).waitFor()
  await page.getByRole('link', { name: '返回首页' }).click()
  await page.waitForURL(`${site}/`)
})

test('a group number that is typed on the home page reaches the search of the web version', async () => {
  const page = await open('/')
  await page.getByRole('link', { name: /云隙冒险团/ }).waitFor()
  await page.getByRole('textbox', { name: '群号' }).fill('星轨 & 100%')
  await page.keyboard.press('Enter')
  await page.getByRole('textbox', { name: '搜索群号/群名' }).waitFor()
  expect(await page.getByRole('textbox', { name: '搜索群号/群名' }).inputValue()).toBe('星轨 & 100%')
})

test('addresses of the site lead to a view, and a guest reads when one can’t be loaded', async () => {
  const page = await open('/games/islands')
  await page.getByRole('textbox', { name: '搜索群号/群名' }).waitFor()
  expect(await page.getByText('该页面不存在').count()).toBe(0)
  const lost = await open('/channel/nobody/0')
  await lost.getByText('该网页无法加载').waitFor()

  const guest = await open('/web/')
  await guest.getByRole('heading', { name: '游戏在哪，队友就在哪' }).waitFor()
  await guest.route(/AboutUs-/, (route) => route.abort())
  await guest.getByRole('link', { name: '关于我们' }).click()
  await guest.getByText('该网页无法加载').waitFor()
  expect(await guest.getByRole('dialog').count()).toBe(0)
})

test.each([
  ['/', ANDROID],
  ['/', 'Mozilla/5.0 (IPAD; CPU OS 12_0 like Mac OS X)'],
  ['/', 'Mozilla/5.0 (Windows Phone 10.0)'],
  ['/web/', ANDROID],
])('%s sends %s to the phone page, and the way back skips it', async (path, userAgent) => {
  const page = await open('/agreement/user.html', { userAgent })
  await page.evaluate((address) => void (location.href = address), path)
  await page.getByRole('heading', { name: '把队友装进口袋' }).waitFor()
  expect(pathOf(page)).toMatch(/^\/mobile\/(index\.html)?$/)
  await page.goBack()
  expect(pathOf(page)).toBe('/agreement/user.html')
})

test('a phone gets the download that fits it; WeChat has to be left first', async () => {
  const query = '?islandId=12&sourcePage=3&channelId=&name=%'
  const iphone = await open(`/mobile/${query}`, { userAgent: `${IPHONE} ${WECHAT}` })
  await iphone.getByRole('link', { name: '立即下载' }).click()
  await iphone.getByRole('img', { name: /在浏览器中打开/ }).click()
  await iphone.getByRole('img', { name: /在浏览器中打开/ }).waitFor({ state: 'detached' })
  expect(iphone.url()).toBe(`${site}/mobile/${query}`)

  const said: string[] = []
  const android = await open('/mobile/', { userAgent: `${ANDROID} ${WECHAT}` })
  android.on('dialog', (dialog) => {
    said.push(dialog.message())
    void dialog.accept()
  })
  for (const name of ['国内版', '国外版', '点此下载32位版本']) {
    await android.getByRole('link', { name }).click()
  }
  expect(said).toEqual(Array(3).fill('请点击右上角，去浏览器打开'))
  expect(pathOf(android)).toBe('/mobile/')

  const qq = await open('/mobile/', { userAgent: `${ANDROID} QQ/9.0.1` })
  const asked = qq.waitForRequest(/\/kivo\.apk$/)
  await qq.getByRole('link', { name: '国内版' }).click()
  await asked

  const reports = async () => {
    const all = (await (await fetch(`${service.origin}/dev/reports`)).json()) as {
      eventName: string
      params: { from: string }
    }[]
    const views = all.filter(({ eventName }) => eventName === 'h5_download_app_view')
    return views.map(({ params }) => params).filter(({ from }) => from !== 'browser')
  }
  await expect
    .poll(reports)
    .toEqual([{ from: 'Wechat', islandId: '12', sourcePage: '3' }, { from: 'Wechat' }, { from: 'QQ' }])
})

test('a phone gets the download although the script that reports never comes', async () => {
  const page = await (await browser.newContext({ userAgent: IPHONE })).newPage()
  await page.route('**/common.js', () => {})
  await page.goto(`${site}/mobile/`, { waitUntil: 'commit' })
  await page.getByRole('link', { name: '立即下载' }).waitFor()
})

test('an address without its last slash leads on', async () => {
  const page = await open('/mobile?islandId=12')
  expect(page.url()).toBe(`${site}/mobile/?islandId=12`)
})

const OUTSIDE = 'https://elsewhere.example/app'
test.each([
  ['url_redirect', IPHONE],
  ['url_redirect_login', IPHONE],
  ['url_redirect_login', undefined],
])('only the phone app shows a stranger’s page in %s', async (name, userAgent) => {
  const { uid, token } = (await talkTo(service.origin)).accountOf('阿狸不熬夜')
  const session = Object.entries({ uid: String(uid), token }).map(([name, value]) => ({ name, value }))
  const storageState = { cookies: [], origins: [{ origin: site, localStorage: session }] }
  const address = `/gadget/${name}.html#/?nav=0&url=${encodeURIComponent(OUTSIDE)}`

  const visitor = await open(address, { userAgent, storageState })
  await visitor.context().route(`${OUTSIDE}**`, (route) => route.fulfill({ body: 'outside' }))
  await visitor.getByText(OUTSIDE, { exact: true }).waitFor()
  expect(await visitor.locator('iframe').count()).toBe(0)
  await visitor.getByRole('button', { name: '前往该网页' }).click()
  await visitor.waitForURL(OUTSIDE)

  const app = await open('/agreement/user.html', { userAgent: IPHONE, storageState })
  await app.context().route(`${OUTSIDE}**`, (route) => route.fulfill({ body: 'outside' }))
  await app.addInitScript(() => Object.assign(window, { kivoPhone: { call() {}, register() {} } }))
  await app.goto(site + address)
  await app.frameLocator('iframe').getByText('outside').waitFor({ state: 'attached' })
  expect(app.frames()[1]!.url().includes('kivoId=')).toBe(name === 'url_redirect_login')
})

test('a gadget page in a tab of its own shows its view, or that it can’t be had', async () => {
  const collectible = '/gadget/nft_wall.html#/detail?id=31002&projectId=31&islandId=1001&shareUid=1'
  const page = await open(collectible)
  await page.getByText('本藏品来自数字藏品交流群').waitFor()

  await page.context().route(/services-/, (route) => route.abort())
  await page.reload()
  await page.getByText('本藏品来自数字藏品交流群').waitFor()
  await page.context().route(/Detail-/, (route) => route.abort())
  await page.reload()
  await page.getByText('加载失败').waitFor()
  await page.context().unrouteAll()
  await page.getByRole('button', { name: '重试' }).click()
  await page.getByText('本藏品来自数字藏品交流群').waitFor()
})

test('a foreign link to the hand-over page leaves the visitor signed in as before', async () => {
  const page = await open('/agreement/user.html')
  await page.evaluate(() => localStorage.setItem('token', 'mine'))
  await page.goto(`${site}/writein/tk.html#token=theirs&uid=1`)
  expect(await page.evaluate(() => [{ ...localStorage }, location.href])).toEqual([
    { token: 'mine' },
    `${site}/writein/tk.html`,
  ])
})

test('the wall shows sixteen people in their order, without overlaps', async () => {
  const page = await open('/usercomment/', { viewport: { width: 1000, height: 800 } })
  const boxes = () =>
    page.locator('.card').evaluateAll((cards) =>
      cards.map((card) => {
        const { left, top, bottom } = card.getBoundingClientRect()
        return { left, top, bottom }
      }),
    )
  for (const width of [1000, 500]) {
    await page.setViewportSize({ width, height: 800 })
    const overlaps = async () => {
      const all = await boxes()
      return all.filter((one) =>
        all.some((other) => other.left === one.left && other.top < one.top && other.bottom > one.top),
      )
    }
    await expect.poll(overlaps).toEqual([])
    expect(await boxes()).toHaveLength(16)
  }
  expect(await page.getByText(/平台负责人|生态KOL/).count()).toBe(0)
})
