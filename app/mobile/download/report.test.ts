import { expect, it } from 'vitest'
import { page } from '../shell/services'
import { reportParamsOf } from './report'

const IPHONE = 'Mozilla/5.0 (iPhone; CPU iPhone OS 17_0 like Mac OS X) AppleWebKit/605.1.15 Mobile/15E148'
const ANDROID = 'Mozilla/5.0 (Linux; Android 14) AppleWebKit/537.36 Chrome/120.0.0.0 Mobile Safari/537.36'

it.each([
  [`${IPHONE} MicroMessenger/8.0.42 NetType/WIFI`, true, 'Wechat'],
  [`${ANDROID} MQQBrowser/6.2 MicroMessenger/8.0.42`, false, 'Wechat'],
  [`${IPHONE} QQ/9.0.1 V1_IPH_SQ_9.0.1`, true, 'QQ'],
  [`${ANDROID} MQQBrowser/14.1`, false, 'browser'],
  ['Mozilla/5.0 (Windows NT 10.0; Win64; x64) Chrome/140.0.0.0', false, 'browser'],
])('reports who shows the page: %s', (userAgent, isIOS, from) => {
  const infos = page.infos(userAgent)
  expect([infos.isIOS, reportParamsOf(infos, {})]).toEqual([isIOS, { from }])
})

it('reports whose link led here, and nothing else of the address', () => {
  const query = { islandId: '12', sourcePage: '3', channelId: '', token: 'secret' }
  expect(reportParamsOf(page.infos(''), query)).toEqual({ from: 'browser', islandId: '12', sourcePage: '3' })
})
