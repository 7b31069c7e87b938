import type { Flag } from './user'

/** What an island asks of its members' friend cards, each item 1 or true when it does. */
export type SocialCardRule =
  | 'realPic'
  | 'gender'
  | 'wechat'
  | 'birth'
  | 'socialAim'
  | 'height'
  | 'residence'
  | 'hometown'
  | 'education'
  | 'graduateInstitution'
  | 'job'
  | 'company'
  | 'income'
  | 'tag'
  | 'selfDescription'
  | 'hobby'
  | 'familyBackground'
  | 'idealPartner'

/** A question of the island's own. */
export interface CustomIntroRule {
  id: string
  question: string
  /** A sample answer. */
  description: string
  /** The first submission has to answer it. */
  required: boolean
}

export type SocialCardSwitch = 'enabledGuide' | 'enabledGuideToUploadFigureAlbum' | 'enabledLimitedChat'

/** An island's friend card system. */
export interface SocialCard extends Partial<Record<SocialCardRule, Flag>> {
  open: Flag
  /** The role that belongs to the system. */
  specRoleId?: number
  islandId?: number
  customIntroJson?: CustomIntroRule[] | null
  /** The card has a section that only managers see. */
  proprietaryInformation?: Flag
  proprietaryInformationTitle?: string
  proprietaryInformationDescription?: string
  /** What an owner's WeChat id costs, in hundredths of a bell; 0 while it is not set. */
  exchangeWechatBell?: number
  /** A `SQUARE_PAIR_INTENTION` key. */
  squarePairIntention?: number
  popularizeAttr?: Partial<Record<SocialCardSwitch, Flag>>
}
