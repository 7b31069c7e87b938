export { AgoraWebRtcClient } from './agora-client'
export { TrtcWebRtcClient } from './trtc-client'
