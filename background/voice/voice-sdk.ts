import { existsSync } from 'node:fs'
import { dirname, join } from 'node:path'
import type { VoiceDeviceCalls, VoiceEngine, VoiceEngineCalls, VoiceEngineEvents } from '@contract/voice-sdk'

type Calls = Record<string, (...values: unknown[]) => unknown>

interface SdkEngine extends VoiceEngineCalls {
  getAudioDeviceManager(): VoiceDeviceCalls
  getNativeHandle(): number | bigint
  loadExtensionProvider(path: string, unloadAfterUse: boolean): number
  addListener(event: string, listener: unknown): unknown
  removeListener(event: string, listener: unknown): unknown
}

const engineCalls: Record<keyof VoiceEngineCalls, true> = {
  initialize: true,
  release: true,
  enableAudio: true,
  disableVideo: true,
  setChannelProfile: true,
  setClientRole: true,
  setAudioProfile: true,
  setParameters: true,
  joinChannel: true,
  leaveChannel: true,
  muteLocalAudioStream: true,
  muteAllRemoteAudioStreams: true,
  enableLoopbackRecording: true,
  setRecordingAudioFrameParameters: true,
  adjustRecordingSignalVolume: true,
  adjustPlaybackSignalVolume: true,
  adjustUserPlaybackSignalVolume: true,
  enableAudioVolumeIndication: true,
}

const deviceCalls: Record<keyof VoiceDeviceCalls, true> = {
  followSystemPlaybackDevice: true,
  followSystemRecordingDevice: true,
  enumerateRecordingDevices: true,
  enumeratePlaybackDevices: true,
  getRecordingDevice: true,
  getPlaybackDevice: true,
  setRecordingDevice: true,
  setPlaybackDevice: true,
  startAudioDeviceLoopbackTest: true,
  stopAudioDeviceLoopbackTest: true,
}

/** The methods of an object as functions of their own, which alone pass from one script world to the other. */
export const functionsOf = <T extends object>(target: T, names: Record<keyof T, true>) =>
  Object.fromEntries(
    Object.keys(names).map((name) => [
      name,
      (...values: unknown[]) => (target as unknown as Calls)[name](...values),
    ]),
  ) as unknown as T

/** The plug-in comes with the package that finds and hooks music players, among the application's own files. */
function musicPlugin(): string {
  const program = dirname(process.execPath)
  const installed = join(program, 'resources/app')
  const folder = existsSync(installed) ? installed : join(program, '../../..')
  return join(folder, 'node_modules/kivo-music-hook/bin/AgoraPluginDath.dll')
}

/**
 * Makes the voice SDK's engine, or nothing where the SDK isn't installed. Both the SDK and what opens the plug-in are
 * programs of their own, so `load`, the preload script's `require`, fetches them when they are needed.
 */
export function createVoiceEngine(
  load: (name: string) => unknown,
  findPlugin = musicPlugin,
): VoiceEngine | undefined {
  let engine: SdkEngine
  try {
    const sdk = load('agora-electron-sdk') as { createAgoraRtcEngine(): SdkEngine }
    engine = sdk.createAgoraRtcEngine()
  } catch (error) {
    console.warn('there is no voice SDK', error)
    return undefined
  }
  return {
    ...functionsOf<VoiceEngineCalls>(engine, engineCalls),
    devices: functionsOf(engine.getAudioDeviceManager(), deviceCalls),
    listen<K extends keyof VoiceEngineEvents>(event: K, listener: (...values: VoiceEngineEvents[K]) => void) {
      engine.addListener(event, listener)
      return () => void engine.removeListener(event, listener)
    },
    // The page doesn't say which library: it must not be able to load another one.
    loadNoiseSuppression: () =>
      void engine.loadExtensionProvider('libagora_ai_noise_suppression_extension.dll', true),
    enableMusicPlugin() {
      try {
        const plugin = (load('koffi') as typeof import('koffi')).load(findPlugin())
        const create = plugin.func('uint64_t CreateSamplePlugin(uint64_t engine)')
        const enable = plugin.func('uint64_t EnablePlugin(uint64_t plugin)')
        return Boolean(enable(create(engine.getNativeHandle())))
      } catch (error) {
        console.warn('the music plug-in does not start', error)
        return false
      }
    },
  }
}
