import { createCipheriv, createHash } from 'node:crypto'
import { afterEach, expect, it, vi } from 'vitest'
import { getBrowserKind, report, reportPixel, typedReports } from './report'
import { settings } from './settings'

const { collector } = settings

/** What the collector expects of a body. */
function expectedSign(body: string): string {
  const secret = createHash('sha512').update(collector.passphrase).digest()
  const cipher = createCipheriv('aes-256-cbc', secret.subarray(0, 32), secret.subarray(32, 48))
  const text = cipher.update(body, 'utf8', 'base64') + cipher.final('base64')
  return createHash('sha256').update(text).digest('hex')
}

function pixels() {
  const addresses: URL[] = []
  vi.stubGlobal(
    'Image',
    class {
      set src(address: string) {
        addresses.push(new URL(address))
      }
    },
  )
  return addresses
}
const useAgent = (agent: string) => vi.spyOn(navigator, 'userAgent', 'get').mockReturnValue(agent)

afterEach(() => {
  vi.restoreAllMocks()
  vi.unstubAllGlobals()
  localStorage.removeItem('uid')
})

it('posts a signed envelope', async () => {
  const post = vi.fn<typeof fetch>(async () => new Response())
  vi.stubGlobal('fetch', post)
  report('app_start')
  localStorage.setItem('uid', '7')
  report('app_close', { ut: 3, text: '你好' })
  await vi.waitFor(() => expect(post).toHaveBeenCalledTimes(2))

  const bodies = post.mock.calls.map(([address, request]) => {
    expect(address).toBe(`${collector.host.production}/v1/log/event`)
    expect(request!.headers).toMatchObject({
      apiKey: collector.apiKey,
      sign: expectedSign(String(request!.body)),
    })
    return JSON.parse(String(request!.body))
  })
  const [first, second] = bodies.sort((one, other) =>
    one.common.eventName < other.common.eventName ? 1 : -1,
  )
  expect(first).toMatchObject({ common: { eventName: 'app_start', uid: null, plat: 'PC' }, params: {} })
  expect(second).toMatchObject({ common: { eventName: 'app_close', uid: '7' }, params: { ut: 3 } })
  expect(first.common.deviceId).toBe(second.common.deviceId)
  expect(first.common.requestId).not.toBe(second.common.requestId)
})

it('only logs a report that fails', async () => {
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {})
  vi.stubGlobal('fetch', () => Promise.reject(new Error('offline')))
  report('app_start')
  await vi.waitFor(() => expect(warn).toHaveBeenCalledWith('report fail', expect.any(Error)))
  expect(() => reportPixel('cut', { text: '🎮'[0] })).not.toThrow()
})

it('sends a pixel with what the caller gives, in place of the common fields', () => {
  const sent = pixels()
  useAgent('Mozilla/5.0 NetType/3gnet')
  typedReports.VIEW_WEBLINK({ webLink: 'https://a.example/?b=1&c', chatUid: undefined })
  reportPixel('steam_result', { plat: 'own' })
  const [link, steam] = sent.map((address) => Object.fromEntries(address.searchParams))
  expect(sent[0]!.pathname).toBe('/v1/s/log.gif')
  expect(link).toMatchObject({
    source: '1',
    webLink: 'https://a.example/?b=1&c',
    uid: 'null',
    net: '3G',
    plat: 'PC',
  })
  expect(link).not.toHaveProperty('chatUid')
  expect(steam).toMatchObject({ plat: 'own' })
})

it.each([
  ['WeChat', 'Mobile MicroMessenger/8.0 NetType/WIFI'],
  ['QQ', 'Mobile QQ/9.0'],
  ['browser', 'Chrome/140 MQQBrowser/9'],
])('knows the page to be in %s', (kind, agent) => {
  useAgent(agent)
  expect(getBrowserKind()).toBe(kind)
})
