import { getIsland, getPointsBaseInfo, getSpeakRule } from '../api'
import { STORAGE_TOKEN } from '../constants'
import { apiClient } from '../requests/http'
import { parseField } from '../requests/records'
import { authPermission, type PermissionValue } from '../permission'
import type { Replies } from '../requests/replies'
import { savedSettings, sessionValues } from '../storage'
import type {
  Channel,
  ChannelGroup,
  Gift,
  Island,
  IslandMember,
  PointsConfig,
  PointsInfo,
  SocialCard,
  SpeakRule,
} from '../types'
import { getAuditIslandData } from '../utils/audit'
import type { StoreModule } from './frame'
import { logged } from './logged'

/** The island and the channel that the user has open; records are empty before the first one is. */
export interface IslandState {
  island: Partial<Island>
  /** The island sells paid channel subscriptions. */
  hasSubscriptionPack: boolean
  channelList: Channel[]
  channel: Partial<Channel>
  /** The user's own member record, and permission value in the island. */
  member: Partial<IslandMember>
  permission: PermissionValue
  isMember: boolean
  isOwner: boolean
  isGiftsOpen: boolean
  /** The last opened island that may take income, or 0. Only managers' clients ask for this. */
  businessIslandId: number
  groupList: ChannelGroup[]
  giftMap: Record<number, Gift>
  speakRule: SpeakRule | null
  pointsConfig: PointsConfig | null
  pointsInfo: PointsInfo | null
  socialCard: SocialCard | null
}

interface Points {
  pointsConfig: PointsConfig | null
  pointsInfo: PointsInfo | null
}

export interface IslandMutations {
  /** Opens an island, which is also remembered as its user's last one. */
  UPDATE_ISLAND(island: Partial<Island>): void
  /** Opens a channel, which is also remembered as its user's last one. */
  UPDATE_CHANNEL(channel: Partial<Channel>): void
  UPDATE_CHANNEL_LIST(channels: Channel[]): void
  UPDATE_GROUP_LIST(groups: ChannelGroup[]): void
  UPDATE_ISLAND_PERMISSION(permission: PermissionValue): void
  UPDATE_MEMBER(member: Partial<IslandMember>): void
  UPDATE_IS_MEMBER(isMember: boolean): void
  UPDATE_IS_OWNER(isOwner: boolean): void
  UPDATE_HAS_SUBSCRIPTION_PACK(has: boolean): void
  UPDATE_GIFT_MAP(gifts: Record<number, Gift>): void
  UPDATE_IS_GIFTSOPEN(isOpen: unknown): void
  UPDATE_BUSINESS_ISLAND(islandId: number): void
  UPDATE_SPEAK_RULE(rule: SpeakRule): void
  UPDATE_POINTS_CONFIG(points: Points): void
  UPDATE_SOCIALCARD_CONFIG(config: { socialCard: SocialCard | null }): void
}

interface IslandRequest {
  islandId?: number
  /** Ask the service even when something is stored, which may be another island's. */
  refresh?: boolean
}

export interface IslandActions {
  /** Reads the island again; resolves at once, the state follows with the reply. */
  FETCH_ISLAND_INFO(request: { islandId: number }): Promise<void>
  GET_SPEAK_RULE(request: IslandRequest & { islandId: number }): Promise<SpeakRule>
  GET_POINTS_CONFIG(request: IslandRequest): Promise<Points | null>
  GET_SOCIALCARD_CONFIG(request: IslandRequest): Promise<{ socialCard: SocialCard | null } | null>
}

export interface IslandGetters {
  /** The user may not post pictures that contain QR codes here. */
  cantQrcode: boolean
}

/** Applies when the service gives no rule: everything is allowed. */
const DEFAULT_SPEAK_RULE: SpeakRule = {
  link: 0,
  share: 0,
  twoDimensional: 0,
  shieldingWordState: 0,
  shieldingWord: '[]',
  memberList: '[]',
  identityGroup: '[]',
}

/** Each call begins a turn and gives a function that tells later whether it is still the newest. */
function turns() {
  let newest = 0
  return () => {
    const own = ++newest
    return () => own === newest
  }
}

// Replies that another island's request has overtaken must not replace the open island's values.
const islandTurn = turns()
const speakRuleTurn = turns()
const pointsTurn = turns()
const socialCardTurn = turns()

/** The client starts where its user left it; nobody else's places are kept. */
const isSignedIn = () => Boolean(sessionValues().getItem(STORAGE_TOKEN))

const parseIds = (list: string) => parseField<(number | string)[]>(list, []).map(Number)

export const island: StoreModule<IslandState, IslandMutations, IslandActions, IslandGetters> = {
  state: () => ({
    island: {},
    hasSubscriptionPack: false,
    channelList: [],
    channel: {},
    member: {},
    permission: '',
    isMember: false,
    isOwner: false,
    isGiftsOpen: false,
    businessIslandId: 0,
    groupList: [],
    giftMap: {},
    speakRule: null,
    pointsConfig: null,
    pointsInfo: null,
    socialCard: null,
  }),

  mutations: {
    UPDATE_ISLAND(state, island) {
      state.island = getAuditIslandData(island)
      if (island.id && isSignedIn()) savedSettings.setLastIslandId(island.id)
    },
    UPDATE_CHANNEL(state, channel) {
      state.channel = channel
      const { id, islandId } = channel
      if (!id || !isSignedIn()) return
      savedSettings.setLastChannelId(id)
      if (islandId && state.isMember) savedSettings.setLastSelectedTextChannelId(islandId, id)
    },
    UPDATE_CHANNEL_LIST(state, channels) {
      state.channelList = channels
    },
    UPDATE_GROUP_LIST(state, groups) {
      state.groupList = groups
    },
    UPDATE_ISLAND_PERMISSION(state, permission) {
      state.permission = permission
    },
    UPDATE_MEMBER(state, member) {
      state.member = member
    },
    UPDATE_IS_MEMBER(state, isMember) {
      state.isMember = isMember
    },
    UPDATE_IS_OWNER(state, isOwner) {
      state.isOwner = isOwner
    },
    UPDATE_HAS_SUBSCRIPTION_PACK(state, has) {
      state.hasSubscriptionPack = has
    },
    UPDATE_GIFT_MAP(state, gifts) {
      state.giftMap = gifts
    },
    UPDATE_IS_GIFTSOPEN(state, isOpen) {
      state.isGiftsOpen = isOpen === true || isOpen === 1
    },
    UPDATE_BUSINESS_ISLAND(state, islandId) {
      state.businessIslandId = islandId
    },
    UPDATE_SPEAK_RULE(state, rule) {
      state.speakRule = rule
    },
    UPDATE_POINTS_CONFIG(state, { pointsConfig, pointsInfo }) {
      state.pointsConfig = pointsConfig
      state.pointsInfo = pointsInfo
    },
    UPDATE_SOCIALCARD_CONFIG(state, { socialCard }) {
      state.socialCard = socialCard
    },
  },

  actions: {
    async FETCH_ISLAND_INFO({ state, commit }, { islandId }) {
      const isNewest = islandTurn()
      const openIsland = state.island.id
      getIsland({ islandId })
        .then(({ island, isMember, member, hasSubscriptionPack }) => {
          if (!isNewest() || state.island.id !== openIsland) return
          commit('UPDATE_ISLAND', { ...island, isMember })
          commit('UPDATE_IS_MEMBER', isMember)
          commit('UPDATE_MEMBER', member ?? {})
          commit('UPDATE_HAS_SUBSCRIPTION_PACK', hasSubscriptionPack)
        })
        .catch(logged('getIsland'))
    },
    async GET_SPEAK_RULE({ state, commit }, { islandId, refresh = false }) {
      if (state.speakRule && !refresh) return state.speakRule
      const isNewest = speakRuleTurn()
      const rule = await getSpeakRule({ islandId }).catch(() => DEFAULT_SPEAK_RULE)
      if (isNewest()) commit('UPDATE_SPEAK_RULE', rule)
      return rule
    },
    async GET_POINTS_CONFIG({ state, commit }, { islandId, refresh = false }) {
      if (!islandId) return null
      const { pointsConfig, pointsInfo } = state
      if (pointsConfig && pointsInfo && !refresh) return { pointsConfig, pointsInfo }
      const isNewest = pointsTurn()
      const points = await getPointsBaseInfo({ islandId })
      if (isNewest()) commit('UPDATE_POINTS_CONFIG', points)
      return points
    },
    async GET_SOCIALCARD_CONFIG({ state, commit }, { islandId, refresh = false }) {
      if (!islandId) return null
      if (state.socialCard && !refresh) return { socialCard: state.socialCard }
      const isNewest = socialCardTurn()
      const path = '/kivo/social-card/base-info'
      const { config = null } = await apiClient.post<Replies[typeof path]>(path, { islandId })
      if (isNewest()) commit('UPDATE_SOCIALCARD_CONFIG', { socialCard: config })
      return { socialCard: config }
    },
  },

  getters: {
    cantQrcode({ speakRule, permission, member }) {
      if (!speakRule?.twoDimensional || authPermission.checkAdmin(permission)) return false
      if (parseIds(speakRule.memberList).includes(member.uid ?? 0)) return false
      const exemptRoles = parseIds(speakRule.identityGroup)
      return !member.roles?.some(({ id }) => exemptRoles.includes(id))
    },
  },
}
