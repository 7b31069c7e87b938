import { host } from '@/core/host'
import { store } from '@/core/store'
import { isDesktopClient } from '@/core/utils/environment'
import { RTC_TYPE } from '@/core/voice-controller'
import { AgoraNativeRtcClient } from './agora-client'
import { RtcClient } from './rtc-client'
import { TrtcNativeRtcClient } from './trtc-client'
import { AgoraWebRtcClient, TrtcWebRtcClient } from './web'

/** Makes the client of the voice service that the type names. In a browser it belongs to the user and the token. */
export function createRtcClient(rtcType: number, uid: number, token: string): RtcClient {
  const isTrtc = rtcType === RTC_TYPE.trtc
  if (!isDesktopClient) return isTrtc ? new TrtcWebRtcClient(uid, token) : new AgoraWebRtcClient()

  const { appDataPath } = store.state.common
  if (isTrtc) {
    const engine = host.createTrtcEngine()
    return engine ? new TrtcNativeRtcClient(engine, appDataPath) : new RtcClient()
  }
  const engine = host.createVoiceEngine()
  return engine ? new AgoraNativeRtcClient(engine, appDataPath) : new RtcClient()
}
