import { spawnSync } from 'node:child_process'
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { createRequire } from 'node:module'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, expect, it, vi } from 'vitest'
import { createTrtcEngine } from './trtc-sdk'
import { createVoiceEngine } from './voice-sdk'

const folder = mkdtempSync(join(tmpdir(), 'kivo-'))
afterAll(() => rmSync(folder, { recursive: true }))

class Engine {
  readonly channels: string[] = []
  readonly heard = new Set<unknown>()
  joinChannel(_token: string, channelName: string) {
    return this.channels.push(channelName) === 1 ? 0 : -17
  }
  getAudioDeviceManager = () => ({ getRecordingDevice: () => 'mic' })
  getNativeHandle = () => 2n ** 53n + 1n
  addListener = (_event: string, listener: unknown) => this.heard.add(listener)
  removeListener = (_event: string, listener: unknown) => this.heard.delete(listener)
}
const sdk = new Engine()
const load = (name: string): unknown =>
  name === 'koffi' ? createRequire(import.meta.url)(name) : { createAgoraRtcEngine: () => sdk }

it("hands the SDK's methods over as functions that stand alone", () => {
  const { joinChannel, devices, listen } = createVoiceEngine(load)!
  expect([joinChannel('t', 'vc_1', 1, {}), joinChannel('t', 'vc_2', 1, {})]).toEqual([0, -17])
  expect(devices.getRecordingDevice()).toBe('mic')
  const unlisten = listen('onUserJoined', () => {})
  expect(sdk.heard.size).toBe(1)
  unlisten()
  expect(sdk.heard.size).toBe(0)
})

it('takes the codes of the TRTC SDK from its enumerations, and fills in its own kind of record', () => {
  class Room {
    kind = 'own'
  }
  class Cloud {
    rooms: unknown[] = []
    enterRoom = (...values: unknown[]) => this.rooms.push(values)
    getMicDevicesList = () => this.rooms
  }
  const trtc = {
    default: Cloud,
    TRTCParams: Room,
    TRTCRoleType: { TRTCRoleAnchor: 20, TRTCRoleAudience: 21 },
    TRTCDeviceType: { TRTCDeviceTypeMic: 0 },
  }
  const { codes, enterRoom, getMicDevicesList } = createTrtcEngine(() => trtc)!
  expect(codes).toMatchObject({ TRTCRoleAnchor: 20, TRTCDeviceTypeMic: 0 })
  enterRoom({ strRoomId: 'vc_1' } as never, 3)
  expect(getMicDevicesList()).toEqual([[{ kind: 'own', strRoomId: 'vc_1' }, 3]])
})

it('gives nothing where an SDK is not installed', () => {
  vi.spyOn(console, 'warn').mockReturnValue()
  const missing = () => {
    throw new Error('Cannot find module')
  }
  expect([createVoiceEngine(missing), createTrtcEngine(missing)]).toEqual([undefined, undefined])
})

it('gives the music plug-in the whole handle of the engine', ({ skip }) => {
  const source = join(folder, 'plugin.c')
  const library = join(folder, 'plugin.so')
  writeFileSync(
    source,
    `#include <stdint.h>
     uint64_t CreateSamplePlugin(uint64_t engine) { return engine == (1ull << 53) + 1 ? UINT64_MAX : 1; }
     uint64_t EnablePlugin(uint64_t plugin) { return plugin == UINT64_MAX; }`,
  )
  if (spawnSync('cc', ['-shared', '-fPIC', '-o', library, source]).status !== 0) skip()
  expect(createVoiceEngine(load, () => library)!.enableMusicPlugin()).toBe(true)
  expect(createVoiceEngine(load, () => join(folder, 'missing.so'))!.enableMusicPlugin()).toBe(false)
})
