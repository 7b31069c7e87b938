import { host } from '@/core/host'
import { store } from '@/core/store'
import { AgoraNativeRtcClient } from './agora-client'
import { RTC_TYPE } from './constants'
import { RtcClient } from './rtc-client'

/** Makes the client of the voice service that the type names. */
export function createRtcClient(rtcType: number): RtcClient {
  const engine = rtcType === RTC_TYPE.trtc ? undefined : host.createVoiceEngine()
  return engine ? new AgoraNativeRtcClient(engine, store.state.common.appDataPath) : new RtcClient()
}
