import { SOUND_EFFECT_TYPE } from '@/core/constants'
import { store } from '@/core/store'
import { getPlayAnimateAudioByStorage, playAnimateAudio } from '@/core/utils/feedback'

/** Leaves the voice channel that the user is in, with the sound that the user wants for it. */
export function quitVoice(): void {
  if (getPlayAnimateAudioByStorage(SOUND_EFFECT_TYPE.LEFT_VOICE)) playAnimateAudio('left_voice')
  void store.dispatch('QUIT_VOICE_CHANNEL')
}
