import { once } from 'node:events'
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { afterAll, beforeAll, expect, it } from 'vitest'
import { WebSocket } from 'ws'
import { defaultServiceSettings } from '../../contract/service-settings'
import { createVoiceSignalling, voiceToken } from './voice-signalling'

const { agoraAppId: appId, trtcSdkAppId } = defaultServiceSettings
const voice = createVoiceSignalling()
const server = createServer().on('upgrade', voice.accept)
beforeAll(() => once(server.listen(0, '127.0.0.1'), 'listening'))
afterAll(() => {
  voice.close()
  server.close()
})

/** Connects, and tells whether the service lets the user in. */
async function enter(fields: Record<string, string>) {
  const { port } = server.address() as AddressInfo
  const socket = new WebSocket(`ws://127.0.0.1:${port}/voice?${new URLSearchParams(fields)}`)
  const isIn = await once(socket, 'message').then(
    () => true,
    () => false,
  )
  return { socket, isIn }
}

it('lets a user into a channel only with the token for both', async () => {
  const right = { appId, uid: '1', channelName: 'vc_5', token: voiceToken('vc_5', 1) }
  const wrong = [{ uid: '2' }, { channelName: 'vc_6' }, { token: '' }, { appId: 'other' }]
  for (const fields of wrong) expect((await enter({ ...right, ...fields })).isIn).toBe(false)
  expect((await enter(right)).isIn).toBe(true)
})

it('puts the newer connection of a user in the place of the older one', async () => {
  const fields = { appId, uid: '7', channelName: 'vc_7', token: voiceToken('vc_7', 7) }
  const first = await enter(fields)
  const closed = once(first.socket, 'close')
  const second = await enter(fields)
  await closed
  await expect.poll(voice.rooms).toMatchObject({ 'agora/vc_7': [7] })
  second.socket.close()
  await expect.poll(() => voice.rooms()['agora/vc_7']).toBeUndefined()
})

it('keeps the channels of the two services apart', async () => {
  const fields = { uid: '8', channelName: 'vc_8', token: voiceToken('vc_8', 8) }
  for (const id of [appId, String(trtcSdkAppId)]) await enter({ ...fields, appId: id })
  expect(voice.rooms()).toMatchObject({ 'agora/vc_8': [8], 'trtc/vc_8': [8] })
})
