import { registerVoiceController } from '@/core/voice-controller'
import { VoiceController } from './controller'

registerVoiceController(new VoiceController())
