import { store } from '@/core/store'

/** What a message of the signed-in user in the open island says about its sender. */
export function ownSender() {
  const { uid, avatarUrl, auditNickName, auditAvatarUrl, usingNftAvatar, nickName } = store.state.user.user
  const { member } = store.state.island
  return {
    uid,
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
