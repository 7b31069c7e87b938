import { store } from './store'
import type { VoiceSettings } from './types'
import { isDesktopClient } from './utils/environment'
import { toast } from './utils/feedback'

type Processing = 'replyEliminate' | 'noiseReduction' | 'enhancement' | 'deepLearningDenoise'

function save(settings: Partial<Pick<VoiceSettings, Processing>>): void {
  store.commit('SET_VOICE_STORAGE', settings)
  void store.dispatch('LINK_MIC_VOICE')
}

/** Changes one step of what happens to the microphone's sound, also while the user talks. */
export function switchProcessing(step: Processing, on: boolean): void {
  if (!isDesktopClient) {
    save({ [step]: Number(on) })
  } else if (step === 'deepLearningDenoise') {
    // Smart and plain noise reduction exclude each other.
    save({ deepLearningDenoise: Number(on), noiseReduction: Number(!on) })
    if (on) toast('智能降噪将在下次进入频道时生效')
  } else if (step === 'noiseReduction' && on && store.state.voice.storage.deepLearningDenoise) {
    toast('智能降噪开启时，麦克风降噪不可用')
  } else {
    save({ [step]: Number(on) })
  }
}
