import { createHash } from 'node:crypto'
import { CHANNEL, JOIN, ONLINE } from './codes'
import { MEMBER_PERMISSION } from './permissions'
import type { Account, Channel, Conversation, Gift, Island, Member, Message, OutsideAccount } from './types'

/** Message ids keep this distance, so that they stay apart even when read as plain numbers. */
const ID_STEP = 1n << 22n

/** Everything that the service remembers, with the lookups that several endpoints need. */
export class World {
  readonly accounts = new Map<number, Account>()
  readonly islands = new Map<number, Island>()
  readonly conversations = new Map<number, Conversation>()
  readonly gifts: Gift[] = []
  /** WeChat scenes, each with the outside account that scanned it. */
  readonly scenes = new Map<string, string | undefined>()
  /** Sign-ups that wait for a mobile number. */
  readonly registrations = new Map<string, OutsideAccount>()
  /** Work that takes long, such as an import, doesn't end while a test looks at it. */
  isWorkHeld = false
  private lastNumber = 200_000
  private lastId = 1_480_000_000_000_000_000n

  constructor(
    readonly seed: number,
    /** Where this world's pictures are served. */
    readonly origin: string,
  ) {}

  /** Does a step of work that takes long. */
  doLater(step: () => void, ms: number, isLast: boolean) {
    const act = () => (isLast && this.isWorkHeld ? this.doLater(step, ms, isLast) : step())
    setTimeout(act, ms).unref()
  }

  nextNumber() {
    return ++this.lastNumber
  }

  nextId() {
    this.lastId += ID_STEP
    return String(this.lastId)
  }

  /** A user's session token; the same in every run, so that clients stay signed in across restarts. */
  tokenOf(uid: number) {
    return `kv${createHash('sha256').update(`${this.seed}:${uid}`).digest('hex').slice(0, 40)}`
  }

  accountByToken(token: string) {
    return [...this.accounts.values()].find(
      (account) => account.mobile && this.tokenOf(account.uid) === token,
    )
  }

  accountByMobile(mobile: string) {
    return [...this.accounts.values()].find((account) => account.mobile === mobile)
  }

  accountByName(nickName: string) {
    const account = [...this.accounts.values()].find((one) => one.nickName === nickName)
    if (!account) throw new Error(`Nobody is called ${nickName}`)
    return account
  }

  channel(channelId: number) {
    for (const island of this.islands.values()) {
      const channel = island.channels.find(({ id }) => id === channelId)
      if (channel) return { island, channel }
    }
    return undefined
  }

  /** The message with this id, or with the number that clients read from it. */
  message(id: string) {
    for (const island of this.islands.values()) {
      for (const channel of island.channels) {
        const message = channel.messages.find(({ ids }) => ids === id || Number(ids) === Number(id))
        if (message) return { island, channel, message }
      }
    }
    return undefined
  }

  islandsOf(uid: number) {
    return [...this.islands.values()].filter((island) => island.members.has(uid))
  }

  /** The voice channel that the user is in. */
  voiceOf(uid: number) {
    for (const island of this.islands.values()) {
      for (const channel of island.channels) {
        const presence = channel.voice.find((one) => one.uid === uid)
        if (presence) return { island, channel, presence }
      }
    }
    return undefined
  }

  conversation(uid: number, otherUid: number) {
    const pair: [number, number] = uid < otherUid ? [uid, otherUid] : [otherUid, uid]
    const known = [...this.conversations.values()].find(
      ({ uids }) => uids[0] === pair[0] && uids[1] === pair[1],
    )
    if (known) return known
    const fresh: Conversation = { id: this.nextNumber(), uids: pair, messages: [], reads: new Map() }
    this.conversations.set(fresh.id, fresh)
    return fresh
  }

  addAccount(fields: Partial<Account> & { nickName: string }) {
    const uid = fields.uid ?? this.nextNumber()
    const account: Account = {
      uid,
      avatarUrl: `${this.origin}/picture/avatar/${uid}.svg`,
      sign: '',
      province: '',
      city: '',
      sex: -1,
      backgroundUrl: '',
      steamId: '',
      showSteamId: true,
      isCertified: true,
      outside: {},
      bot: false,
      status: ONLINE.online,
      device: 0,
      showPlayingGame: true,
      showVoiceChannel: true,
      blocked: [],
      follows: [],
      guideTips: '',
      expressions: [],
      folders: { list: [] },
      ...fields,
    }
    this.accounts.set(uid, account)
    return account
  }

  addIsland(fields: Partial<Island> & { title: string; uid: number }) {
    const id = fields.id ?? this.nextNumber()
    const topicKey = createHash('sha256').update(`${this.seed}:topic:${id}`).digest('hex').slice(0, 16)
    const island: Island = {
      id,
      gNo: 144_869 + id,
      description: '',
      coverUrl: '',
      bannerUrl: '',
      typeName: '综合',
      verified: false,
      joinAuth: JOIN.everybody,
      open: true,
      viewAuth: 1,
      privateMode: 0,
      dismissed: false,
      permission: MEMBER_PERMISSION,
      notifySetting: 1,
      defaultChannelId: 0,
      systemChannelId: 0,
      welcomeContent: '',
      groups: [],
      channels: [],
      roles: [],
      members: new Map(),
      bans: new Map(),
      questions: [],
      applications: [],
      giftsOpen: true,
      emoji: [],
      gadgets: [],
      packs: [],
      topic: 'kivo_island',
      subTopic: `/${topicKey}`,
      ...fields,
    }
    this.islands.set(id, island)
    this.addMember(island, fields.uid)
    return island
  }

  addChannel(island: Island, fields: Partial<Channel> & { title: string }) {
    const channel: Channel = {
      id: this.nextNumber(),
      islandId: island.id,
      groupId: 0,
      type: CHANNEL.text,
      sort: island.channels.length + 1,
      coverUrl: '',
      notice: '',
      hashtagJson: '',
      jumpUrl: '',
      allow: 0,
      deny: 0,
      overwrites: [],
      voiceLimit: 0,
      voicePassword: '',
      voicePattern: 1,
      rtcType: 0,
      autoMic: 0,
      articleSort: 2,
      articleCommentSort: 1,
      articleDisplay: 1,
      rateLimitDuration: 0,
      messages: [],
      pins: [],
      reads: new Map(),
      notify: new Map(),
      voice: [],
      ...fields,
    }
    island.channels.push(channel)
    if (!island.defaultChannelId && channel.type === CHANNEL.text) island.defaultChannelId = channel.id
    return channel
  }

  addMember(island: Island, uid: number, fields: Partial<Member> = {}) {
    const member: Member = {
      uid,
      nickName: '',
      roleIds: [],
      joinTime: Date.now(),
      notifySetting: island.notifySetting,
      level: 1,
      points: 0,
      mutedUntil: 0,
      ...fields,
    }
    island.members.set(uid, member)
    for (const { messages, reads } of island.channels) reads.set(uid, messages.at(-1)?.ids ?? '0')
    return member
  }

  addMessage(channel: Channel, fields: Partial<Message> & { uid: number }) {
    const message: Message = {
      ids: this.nextId(),
      tk: '',
      type: 1,
      content: '',
      ver: 4,
      mentionTargetsJson: '[]',
      hashtagJson: '[]',
      resourceJson: '',
      referencedIds: '0',
      createTime: Date.now(),
      edited: false,
      reactions: new Map(),
      gifts: new Map(),
      extra: {},
      ...fields,
    }
    message.tk ||= `service-${message.ids}`
    channel.messages.push(message)
    return message
  }
}

const subjectRecords: ((world: World) => unknown)[] = []

/**
 * What one subject keeps beside the records above. `seed` makes it when a world begins, after the people and the
 * islands; the result gives it back: `const shops = perWorld(seedShops)`, then `shops(call.world)`.
 */
export function perWorld<Records extends object>(seed: (world: World) => Records) {
  const kept = new WeakMap<World, Records>()
  const recordsOf = (world: World): Records => {
    const records = kept.get(world) ?? seed(world)
    kept.set(world, records)
    return records
  }
  subjectRecords.push(recordsOf)
  return recordsOf
}

export function seedSubjects(world: World): void {
  for (const recordsOf of subjectRecords) recordsOf(world)
}
