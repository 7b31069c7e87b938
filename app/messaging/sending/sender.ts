import { sessionUid } from '@/core/storage'
import { store } from '@/core/store'

/** What a message of the signed-in user in the open island says about its sender, whose record may still be on its way. */
export function ownSender() {
  const { avatarUrl, auditNickName, auditAvatarUrl, usingNftAvatar, nickName } = store.state.user.user
  const { member } = store.state.island
  return {
    uid: sessionUid(),
    avatarUrl,
    auditNickName,
    auditAvatarUrl,
    usingNftAvatar,
    nickName: member.nickName ?? nickName,
    useGroupNickName: member.useGroupNickName,
    color: member.color,
    fancyColor: member.fancyColor,
    level: member.level,
  }
}
