import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import type { Frame } from 'playwright-core'
import { afterAll, expect, test } from 'vitest'
import { siteOf } from '../contract/service-settings'
import { listed, shots, startKivo } from './harness'

const kivo = await startKivo()
const client = await kivo.open('阿狸不熬夜')
const { page } = client
const site = siteOf(kivo.service.origin)

/** Somebody else's page, which puts its visitors into another account if it can, and has the site run its own script. */
const stranger = createServer((_request, reply) => {
  reply.setHeader('content-type', 'text/html')
  const taken = ['/writein/tk.html#token=theirs&uid=1', '/web/template-preview.html']
  reply.end(taken.map((path) => `<iframe src="${site}${path}"></iframe>`).join(''))
})
await new Promise<void>((listening) => stranger.listen(0, '127.0.0.1', listening))
afterAll(() => void stranger.close().closeAllConnections())

/** Has the client show a page in a frame, as a link channel does. */
async function showInClient(address: string): Promise<Frame> {
  const element = await page.evaluateHandle((src) => {
    const frame = Object.assign(document.createElement('iframe'), { src })
    const loaded = new Promise((resolve) => frame.addEventListener('load', resolve))
    document.body.append(frame)
    return loaded.then(() => frame)
  }, address)
  return (await element.contentFrame())!
}

test('the site that the client shows knows who has signed in, whatever strangers say', async () => {
  const { uid, token } = kivo.accountOf('阿狸不熬夜')
  const siteFrame = await showInClient(`${site}/agreement/user.html`)
  const stored = () => siteFrame.evaluate(() => ({ ...localStorage }))
  const session = { uid: String(uid), token, CLIENT_TYPE: '5' }
  await expect.poll(stored).toEqual(session)

  const frame = await showInClient(`http://127.0.0.1:${(stranger.address() as AddressInfo).port}/`)
  // The page has done its work when the address no longer tells the values.
  await expect.poll(() => frame.childFrames()[0]?.url()).toBe(`${site}/writein/tk.html`)
  expect(await stored()).toEqual(session)
  await expect.poll(() => frame.childFrames()[1]?.url()).toBe('chrome-error://chromewebdata/')
})

test('the script of a template runs from nowhere, whoever hands it over', async () => {
  const preview = await kivo.openInBrowser('/web/template-preview.html', '阿狸不熬夜')
  const origin = await preview.evaluate(
    (template) =>
      new Promise((heard) => {
        addEventListener('message', ({ data }) => data !== template && heard(data))
        postMessage(template, '*')
      }),
    '<script>top.postMessage(origin, "*")</script>',
  )
  expect(origin).toBe('null')
})

test('the web home loads only when somebody goes there', async () => {
  const isLoaded = () =>
    page.evaluate(() =>
      performance.getEntriesByType('resource').some(({ name }) => name.includes('/WebHome-')),
    )
  expect(await isLoaded()).toBe(false)
  await page.evaluate(() => void (location.hash = '#/'))
  await page.getByRole('heading', { name: '游戏在哪，队友就在哪' }).waitFor()
  expect(await isLoaded()).toBe(true)
  await page.getByRole('link', { name: /云隙冒险团/ }).waitFor()
  await shots(client, 'web-home')

  await page.getByRole('textbox', { name: '群号' }).fill('145870')
  await page.getByRole('button', { name: '搜索' }).click()
  await listed(page, '冒险大厅').waitFor()
})
