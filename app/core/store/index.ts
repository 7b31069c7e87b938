import { common, type CommonActions, type CommonMutations, type CommonState } from './common'
import { emoji, type EmojiActions, type EmojiMutations, type EmojiState } from './emoji'
import { createStore } from './frame'
import {
  imageUpload,
  type ImageUploadActions,
  type ImageUploadMutations,
  type ImageUploadState,
} from './image-upload'
import {
  island,
  type IslandActions,
  type IslandGetters,
  type IslandMutations,
  type IslandState,
} from './island'
import { message, type MessageGetters, type MessageMutations, type MessageState } from './message'
import { user, type UserActions, type UserMutations, type UserState } from './user'
import { voice, type VoiceActions, type VoiceMutations, type VoicePresence } from './voice'

export interface State {
  user: UserState
  voice: VoicePresence
  message: MessageState
  emoji: EmojiState
  island: IslandState
  common: CommonState
  imageUpload: ImageUploadState
}

export interface Mutations
  extends
    UserMutations,
    VoiceMutations,
    MessageMutations,
    EmojiMutations,
    IslandMutations,
    CommonMutations,
    ImageUploadMutations {}

export interface Actions
  extends UserActions, VoiceActions, EmojiActions, IslandActions, CommonActions, ImageUploadActions {}

export interface Getters extends MessageGetters, IslandGetters {}

/** The interface's one central store. */
export const store = createStore({ user, voice, message, emoji, island, common, imageUpload })
