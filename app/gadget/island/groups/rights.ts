import {
  IDENTITY_GROUP_MANAGE_AT_ALL,
  IDENTITY_GROUP_MANAGE_CHANNEL,
  IDENTITY_GROUP_MANAGE_EDIT_GROUP,
  IDENTITY_GROUP_MANAGE_MEMBER,
  IDENTITY_GROUP_MANAGE_MESSAGE,
} from '../../runtime/constants'

/** What an identity group can grant, in the order in which it is shown. */
export const RIGHTS = [
  {
    bit: IDENTITY_GROUP_MANAGE_MEMBER,
    title: '成员管理',
    note: '可以移除/封禁/禁言/警告成员，审核入群',
  },
  {
    bit: IDENTITY_GROUP_MANAGE_CHANNEL,
    title: '频道管理',
    note: '可以新建/编辑/删除频道与分组，以及修改频道的进入、发布权限',
  },
  {
    bit: IDENTITY_GROUP_MANAGE_MESSAGE,
    title: '消息管理',
    note: '可以撤回文字频道消息、删除/移动/置顶帖子，删除帖子下的评论与回复',
  },
  {
    bit: IDENTITY_GROUP_MANAGE_AT_ALL,
    title: '@所有人与身份组',
    note: '身份组成员将可以@群内所有人或某个身份组',
  },
  {
    bit: IDENTITY_GROUP_MANAGE_EDIT_GROUP,
    title: '管理身份组',
    note: '可以添加、编辑、删除比自己等级低的身份组，建议只开放给核心管理员',
  },
]

/** The rights that a group holds by now, with those set that were switched here. */
export function rightsOver(before: number, given: number, now: number): number {
  const switched = before ^ given
  return (now & ~switched) | (given & switched)
}
