import type {
  CustomIntroRule,
  Flag,
  Id,
  NameColor,
  SocialCard,
  SocialCardRule,
  SocialCardSwitch,
} from '@/core/types'
import type { Cursor, CursorPage } from '../runtime/api/common'
import { apiRequest } from '../runtime/requests'
import { CARD_RULES } from './card-rules'

export { fetchSocialCardBaseInfo, getUserInviteInfo } from '../runtime/api'

type InIsland = { islandId: Id }

/** An island's cards and income; amounts are ten-thousandths of a yuan, net of the fee. */
export interface SocialCardStatistic {
  totalCardAmount: number
  dailyCardAmount: number
  waitListCardAmount: number
  specRoleMemberAmount?: number
  dailyIncomeBalance: number
  totalIncomeBalance: number
  /** The viewer may change the system and see its income. */
  hasAdministrator: boolean
  /** The viewer may manage and review cards. */
  canManageSocialCard: boolean
}

interface Photo {
  resourceUrl: string
}

/** A member's card in the managers' list. */
export interface MemberSocialCard extends NameColor {
  id: number
  uid: number
  islandId: number
  nickName: string
  /** 1 male, 0 female, below that not told. */
  gender?: number
  age?: number
  residenceCity?: string
  education?: string
  jobPosition?: string
  socialAim?: string
  income?: string
  /** Joined by commas. */
  tag?: string
  figureAlbum?: Photo[] | null
  lifeAlbum?: Photo[] | null
  /** Only managers see the card. */
  hidden: Flag
  /** How long the WeChat id is still free. */
  freeRemainingSeconds?: number | null
}

/** A card that waits for a manager. */
export interface SocialCardAudit extends Omit<MemberSocialCard, 'tag'> {
  cardId: number
  /** Both say which state of the card was judged: `id` the review, `ver` the version. */
  ver: number
  hometownCity?: string
  birthMonth?: number
  birthDay?: number
  /** In centimetres. */
  height?: number
  graduateInstitution?: string
  company?: string
  wechat?: string
  tags?: string
  selfDescription?: string
  hobby?: string
  familyBackground?: string
  idealPartner?: string
  customIntroJson?: { question: string; answer: string }[] | null
  proprietaryInformationContent?: string
  proprietaryInformationImages?: Photo[] | null
  matchmakerComment?: string
  matchmakerTag?: string
  matchmakerRemark?: string
  /** The portrait, and the person, are verified. */
  realManIdentity?: Flag
  userIdentity?: Flag
}

export interface FirstSubmitTemplate extends Partial<Record<SocialCardRule, Flag>> {
  customIntroJson?: CustomIntroRule[] | null
}

export interface SocialAccountBill {
  transTime: string
  /** In ten-thousandths of a yuan, net of the fee. */
  amount: number
  uid: number
  islandId: number
}

type Rules = Partial<Record<SocialCardRule, Flag>>
type Switches = Partial<Record<SocialCardSwitch, Flag>>
type Offer = Pick<SocialCard, 'squarePairIntention' | 'exchangeWechatBell'> & {
  customIntroJson?: CustomIntroRule[]
}
type PrivateSection = Pick<
  SocialCard,
  'proprietaryInformation' | 'proprietaryInformationTitle' | 'proprietaryInformationDescription'
>

/** A switch that isn't given isn't sent either, and so stays as it is. */
const bit = (flag: Flag | undefined) => (flag === undefined ? undefined : Number(Boolean(flag)))

const rulesIn = (fields: Rules, keys: SocialCardRule[]) =>
  Object.fromEntries(keys.map((key) => [key, bit(fields[key])]))
const offerIn = ({ squarePairIntention, exchangeWechatBell, customIntroJson }: Offer) => ({
  squarePairIntention,
  exchangeWechatBell,
  customIntroJson: customIntroJson && JSON.stringify(customIntroJson),
})
const switchesIn = ({ enabledGuide, enabledGuideToUploadFigureAlbum, enabledLimitedChat }: Switches) => ({
  enabledGuide,
  enabledGuideToUploadFigureAlbum,
  enabledLimitedChat,
})
const privateSectionIn = ({
  proprietaryInformation,
  proprietaryInformationTitle,
  proprietaryInformationDescription,
}: PrivateSection) => ({
  proprietaryInformation: bit(proprietaryInformation),
  proprietaryInformationTitle,
  proprietaryInformationDescription,
})

const post: typeof apiRequest.post = (path, ...rest) => apiRequest.post(`/kivo/social-card/${path}`, ...rest)

export const openSocialCardConfig = (fields: InIsland & Rules & Offer & Switches & PrivateSection) =>
  post('config/open', {
    islandId: fields.islandId,
    ...rulesIn(fields, CARD_RULES),
    ...offerIn(fields),
    ...switchesIn(fields),
    ...privateSectionIn(fields),
  })
export const closeSocialCardConfig = ({ islandId }: InIsland) => post('config/close', { islandId })

/** Once the system is open, these two can't be switched off. */
const FIXED: SocialCardRule[] = ['gender', 'wechat']
const CHANGEABLE = CARD_RULES.filter((key) => !FIXED.includes(key))
/** Changes only what it is given, and gives the whole configuration. */
export const editSocialCardConfig = (fields: InIsland & Rules & Offer & PrivateSection) =>
  post<{ config: SocialCard }>('config/edit', {
    islandId: fields.islandId,
    ...rulesIn(fields, CHANGEABLE),
    ...offerIn(fields),
    ...privateSectionIn(fields),
  })
export const editSocialCardPopularize = (fields: InIsland & Switches) =>
  post<{ config: SocialCard }>('config/edit-popularize', { islandId: fields.islandId, ...switchesIn(fields) })

/** What a member's first submission has to answer. */
export const fetchFirstSubmitTemplate = ({ islandId }: InIsland) =>
  post<{ template: FirstSubmitTemplate }>('config/first-submit-template/info', { islandId })
export const editFirstSubmitTemplate = (fields: InIsland & Rules & Offer & Switches) =>
  post('config/first-submit-template/edit', {
    islandId: fields.islandId,
    ...rulesIn(fields, CARD_RULES),
    ...offerIn(fields),
    ...switchesIn(fields),
  })

export const fetchSocialCardStatistic = ({ islandId }: InIsland) =>
  post<SocialCardStatistic>('feature/statistic', { islandId })
export const listSocialAccountBills = (fields: InIsland & Cursor) =>
  apiRequest.post<CursorPage<SocialAccountBill>>('/pay/account/social-account/bills', fields)

export const fetchNextAuditCard = ({ islandId }: InIsland) =>
  post<{ card?: SocialCardAudit | null; waitListCardAmount: number }>('cards/audit/next', { islandId })
/** Passes a card or rejects it with a reason, in the version that was looked at. */
export const actOnAuditCard = ({
  passed,
  reason = '',
  ...fields
}: InIsland & { auditId: number; ver: number; passed: boolean; reason?: string }) =>
  post('cards/audit/act', { ...fields, passed, reason: passed ? undefined : reason })

/** Filters whose names end in `ArrStr` are joined by commas. */
export const listSocialCards = (
  fields: InIsland &
    Cursor & {
      genderArrStr?: string
      socialAimArrStr?: string
      educationArrStr?: string
      incomeArrStr?: string
      matchmakerTagArrStr?: string
      ageRangeStart?: number
      ageRangeEnd?: number
      hiddenArrStr?: string
    },
) => post<CursorPage<MemberSocialCard>>('cards', fields)
export const deleteSocialCardByIslandAdmin = (fields: InIsland & { cardId: number }) =>
  post('cards/delete-by-island-admin', fields)
/** Gives a card's WeChat id away for 1, 3 or 7 days; -1 ends that. */
export const setSocialCardTimeLimitedFree = (fields: { cardId: number; days: number }) =>
  post<{ card: Pick<MemberSocialCard, 'freeRemainingSeconds'> }>('cards/set-time-limited-free', fields)
export const setSocialCardHidden = (fields: { cardId: number; hidden: 0 | 1 }) =>
  post<{ card: Pick<MemberSocialCard, 'hidden'> }>('cards/set-hidden', fields)
/** Changes only what it is given. */
export const editCardExtraFieldByMatchmaker = (fields: {
  cardId: number
  matchmakerComment?: string
  matchmakerRemark?: string
  matchmakerTag?: string
}) => post('cards/edit-extra-field/by-matchmaker', fields)
export const listMatchmakerExtraTags = ({ islandId }: InIsland) =>
  post<{ list: { tag: string }[] }>('matchmaker/extra-tag/list', { islandId })
