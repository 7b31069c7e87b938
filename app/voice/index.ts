import { settings } from '@/core/constants'
import { loadOutsideScript } from '@/core/page/outside-scripts'
import { isDesktopClient } from '@/core/utils/environment'
import { getVoiceController, registerVoiceController } from '@/core/voice-controller'
import { VoiceController } from './controller'

/** Registers the one voice controller. It can be called again after a failure: a browser has the SDKs to load first. */
export async function startVoice(): Promise<void> {
  if (!isDesktopClient) {
    const { agoraWeb, agoraDenoiser, trtcWeb, trtcDenoiser } = settings.outsideFiles
    await Promise.all([agoraWeb, agoraDenoiser, trtcWeb, trtcDenoiser].map(loadOutsideScript))
  }
  if (!getVoiceController()) registerVoiceController(new VoiceController())
}
