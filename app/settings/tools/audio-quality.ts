/** The ways in which a voice SDK can encode sound, as testers choose among them. */
export const audioProfileTypeList = [
  { value: 0, label: '默认值，直播场景下：48 KHz 采样率，最大64Kbps，通信场景下：见文档说明' },
  { value: 1, label: '指定32KHz采样率，语音编码，单声道，码率最大18Kbps' },
  { value: 2, label: '指定48KHz采样率，音乐编码，单声道，码率最大64Kbps' },
  { value: 3, label: '指定48KHz采样率，音乐编码，双声道，码率最大80Kbps' },
  { value: 4, label: '指定48KHz采样率，音乐编码，单声道，码率最大96Kbps' },
  { value: 5, label: '指定48KHz采样率，音乐编码，双声道，码率最大128Kbps' },
  { value: 6, label: '指定16KHz采样率，语音编码，单声道，应用回声消除算法 AES' },
]

export const audioScenrioTypeList = [
  { value: 0, label: '默认的音频应用场景，见文档说明' },
  { value: 1, label: '娱乐场景，适用于用户需要频繁上下麦的场景' },
  { value: 2, label: '教育场景，适用于需要高流畅度和稳定性的场景' },
  { value: 3, label: '高音质语聊房场景，适用于音乐为主的场景' },
  { value: 4, label: '秀场场景，适用于需要高音质的单主播场景' },
  { value: 5, label: '游戏开黑场景，适用于只有人声的场景' },
  { value: 6, label: 'IoT（物联网）场景，适用于使用低功耗 IoT 设备的场景' },
  { value: 8, label: '会议场景，适用于人声为主的多人会议 v3.2.0' },
]

/** In bits per second. */
export const MIN_BITRATE = 128_000
const MAX_BITRATE = 320_000

/** The place on a slider from 0 to 100, and back. */
export const bitratePosition = (bitrate: number) =>
  Math.ceil((100 * (bitrate - MIN_BITRATE)) / (MAX_BITRATE - MIN_BITRATE))
export const bitrateAt = (position: number) =>
  Math.ceil(MIN_BITRATE + ((MAX_BITRATE - MIN_BITRATE) * position) / 100)
