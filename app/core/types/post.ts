import type { GiftCount } from './message'
import type { Flag, NameColor, UserBrief, WornPoap } from './user'

interface Author extends UserBrief, NameColor {
  /** Whether the author is a member of the island. */
  member?: Flag
  level?: number
  levelDesc?: string
  inUsePoapInfo?: WornPoap
}

/** A post of an article or resource channel. */
export interface Article extends Author {
  /** The 64-bit id as decimal text. */
  ids: string
  islandId: number
  channelId: number
  channelType?: number
  /** An `ARTICLE_TYPE` value. */
  type: number
  /** An `ARTICLE_STATUS` value. */
  status: number
  articleTitle: string
  /** Markup of an article; `content` is its plain text. */
  richText?: string
  /** The markup as its author wrote it, with template calls in place of what they show. */
  detailTemplateText?: string
  content?: string
  mentionTargetsJson?: string
  hashtagJson?: string
  imageListJson?: string
  linkUrl?: string
  linkOgJson?: string
  /** An `ARTICLE_CREATION_TYPE` value with its terms and source. */
  creationType?: number
  copyright?: string
  originalLink?: string
  /** Milliseconds. */
  createTime: number
  lastUpdateTime?: number
  lastCommentTime?: number

  essence?: Flag
  topped?: Flag
  hasLock?: Flag
  followed?: Flag
  liked?: Flag
  countLike?: number
  countComment?: number
  countRead?: number
  countShare?: number
  /** Whether the reader has the post among their favourites. */
  collected?: Flag
  giftCountList?: GiftCount[]
  canGifts?: Flag

  /** A row of a resource channel as the service rendered it. */
  itemHtml?: string
}

/** An article as its editor hands it over. */
export interface WrittenArticle {
  title: string
  textContent: string
  /** Markup, with template calls. */
  richContent: string
  /** JSON text of the pictures and videos, of the mentions and of the linked channels. */
  imageListJson: string
  mentionTargetsJson: string
  hashtagJson: string
  creationType: number
  copyright?: string
  originalLink?: string
  /** The markup as text, for the service's check of what is written. */
  checkContent: string
  editorVer: string
}

/** A comment on a post, or a reply to a comment. */
export interface ArticleComment extends Author {
  id: number | string
  islandId?: number
  channelId?: number
  /** The post of a comment. */
  articleIds?: string
  /** The comment of a reply. */
  commentId?: number | string
  content: string
  /** JSON text of a list of pictures. */
  resourceUrl?: string
  mentionTargetsJson?: string
  hashtagJson?: string
  floor?: number
  createTime: number
  liked?: Flag
  countLike?: number
  replyCount?: number
  replyList?: ArticleComment[]
  /** The answered user of a reply to a reply. */
  repliedUid?: number
  repliedNickName?: string
  repliedAuditNickName?: string | null
  repliedColor?: string
  repliedFancyColor?: string
  repliedLevel?: number
  repliedLevelDesc?: string
  repliedMember?: Flag
}
