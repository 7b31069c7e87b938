import { ISLAND_CMT_TYPE } from '@/core/api'
import { CHANNEL_TYPE } from '@/core/constants'
import { authPermission } from '@/core/permission'
import { store } from '@/core/store'
import { isLocal, type ViewMessage } from './message'

export const isInVoiceChannel = () => store.state.island.channel.type === CHANNEL_TYPE.VOICE

/** Whether the user may pin messages of the open channel and withdraw those of others. */
export function managesMessages(): boolean {
  const { permission } = store.state.island.channel
  return isInVoiceChannel()
    ? authPermission.MANAGE_VOICES(permission)
    : authPermission.MANAGE_MESSAGES(permission)
}

export const mayReact = () => authPermission.CREATE_REACTION(store.state.island.channel.permission)

export const isSending = (item: ViewMessage) =>
  isLocal(item) && store.getters.CHECK_MESSAGE_SENDING_TK(item.tk ?? '')
export const hasFailed = (item: ViewMessage) => isLocal(item) && !isSending(item)

/** What the user can do with a message depends on whose it is and what it carries. */
export function traitsOf(item: ViewMessage) {
  const uid = store.state.user.user.uid
  return {
    isSignedIn: uid > 0,
    isOwn: uid > 0 && item.uid === uid,
    isFromSystem: item.type === ISLAND_CMT_TYPE.system || item.type === ISLAND_CMT_TYPE.notice,
    hasImage: Boolean(item.resourceInfo?.resourceUrl) && item.type !== ISLAND_CMT_TYPE.file,
    isFile: item.type === ISLAND_CMT_TYPE.file,
    isCard: item.type === ISLAND_CMT_TYPE.card,
  }
}

/** Pictures and videos have no text to edit, files and cards neither. */
export function mayEdit(item: ViewMessage): boolean {
  const { isOwn, hasImage, isFile, isCard } = traitsOf(item)
  return isOwn && !hasImage && !isFile && !isCard
}
