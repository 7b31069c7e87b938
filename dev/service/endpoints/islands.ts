/*
 * Serves the life of an island, from creation through settings, permissions and speaking rules to
 * dismissal, along with the lists and searches that find one. Handlers change the Island object in
 * place, then answer with islandRecord, which is built for the viewing uid. Handlers under an open
 * key cope with a missing user, while the plain ones read user.uid directly. Changes to settings
 * and permissions, and a dismissal, are also published to the island.
 */
import { logAction } from '../action-log'
import { CHANNEL, ITEM, PERMISSION, STATUS } from '../codes'
import { homepageOf } from '../homepage'
import { refuse, type Endpoints } from '../http'
import { islandFor, islandOf } from '../lookup'
import { numberedPage } from '../paging'
import { hex, islandPermission, may, parseHex } from '../permissions'
import { islandRecord, latestContent, memberRecord } from '../records'
import { games } from '../seed/people'
import type { Island } from '../types'
import type { World } from '../world'

/**
 * Each row is title, description and mould name; the position gives the id and the picture, so the
 * first row is mould 1 and reordering the rows renumbers them.
 */
const MOULDS = [
  ['游戏公会', '适合组队开黑、活动通知与攻略沉淀', '我的游戏公会'],
  ['兴趣小组', '适合聊天、分享与小型活动', '我的兴趣小组'],
  ['创作基地', '适合作品展示、约稿与互相点评', '我的创作基地'],
] as const

/** The channels that a new island begins with. */
function furnish(world: World, island: Island) {
  // Group ids are drawn before the channels are added, because the channels refer to them.
  const [text, voice] = ['文字频道', '语音频道'].map((title) => ({ id: world.nextNumber(), title }))
  // The flatMap drops an undefined entry, which the destructuring allows by type, so the pushed
  // array holds real groups.
  island.groups.push(...[text, voice].flatMap((group) => group ?? []))
  world.addChannel(island, { title: '聊天大厅', groupId: text?.id })
  world.addChannel(island, { title: '攻略分享', groupId: text?.id })
  world.addChannel(island, { title: '开黑房间', groupId: voice?.id, type: CHANNEL.voice })
}

/**
 * Splits the editable fields by how the update handler converts them. A field has to be listed
 * here to be copied by its two loops.
 */
const SETTINGS = {
  text: ['title', 'description', 'coverUrl', 'bannerUrl', 'welcomeContent'],
  number: ['joinAuth', 'viewAuth', 'privateMode', 'defaultChannelId', 'systemChannelId', 'notifySetting'],
} as const

/**
 * Sent while an island has no rule of its own; the list fields are JSON text, not arrays.
 */
const DEFAULT_SPEAK_RULE = {
  link: 0,
  share: 0,
  twoDimensional: 0,
  shieldingWordState: 0,
  shieldingWord: '[]',
  memberList: '[]',
  identityGroup: '[]',
}

/** Games are numbered in the order of the catalogue. */
const gameTitle = (type: string) => games[Number(type) - 1] ?? ''

/**
 * A dismissed island stays in world.islands, so lookups by number, discovery and recommendations
 * go through this filter to leave it out.
 */
const discoverable = (world: World) => [...world.islands.values()].filter(({ dismissed }) => !dismissed)

export const islands: Endpoints = {
  '/island/v3/islands/{islandId}': {
    open(call) {
      const { user, world, broker } = call
      const island = islandOf(call)
      // Uid 0 stands for a signed-out visitor, so the lookups below need no separate branch.
      const uid = user?.uid ?? 0
      const isMember = island.members.has(uid)
      // Told only for a signed-in user whose permission in this island is not zero.
      if (uid && islandPermission(island, uid)) broker.tell(uid, island)
      // A visitor who is not a member gets member null and no point value, but still receives the
      // island and the permission computed for them.
      return {
        island: islandRecord(world, island, uid),
        isMember,
        member: isMember ? memberRecord(world, island, uid, uid) : null,
        permission: hex(islandPermission(island, uid)),
        point: island.members.get(uid)?.points,
        hasSubscriptionPack: island.packs.length > 0,
        isGiftsOpen: Number(island.giftsOpen),
        config: island.sortConfig ? { sortConfig: island.sortConfig } : {},
        subConfig: { topic: island.topic, subTopic: island.subTopic },
      }
    },
  },
  '/island/info': {
    // The unnamed group 0 is put first to collect the channels whose groupId is 0. Sorting works
    // on the array that filter has just made, so the island's own channel order is untouched.
    open(call) {
      const island = islandOf(call)
      const uid = call.user?.uid
      return {
        island: islandRecord(call.world, island, uid),
        isMember: island.members.has(uid ?? 0),
        groupList: [{ id: 0, title: '' }, ...island.groups].map((group) => ({
          ...group,
          channelList: island.channels
            .filter(({ groupId }) => groupId === group.id)
            .sort((one, other) => one.sort - other.sort)
            .map(({ id, title, type }) => ({ id, title, type })),
        })),
      }
    },
  },
  '/island/infoByGNo': {
    open({ fields, world, user }) {
      // A missing or non-numeric number turns into NaN, which equals nothing, and ends in the
      // refusal below.
      const island = discoverable(world).find(({ gNo }) => gNo === Number(fields.gNo))
      // The client has a message of its own for this status.
      if (!island) refuse(-500, '该群不存在')
      return { island: islandRecord(world, island, user?.uid), isMember: island.members.has(user?.uid ?? 0) }
    },
  },
  '/island/v3/user/@me/islands': ({ user, world }) => ({
    list: world.islandsOf(user.uid).map((island) => islandRecord(world, island, user.uid)),
    config: user.folders,
  }),
  '/island/v4/user/@me/islands/administrator': ({ user, world }) => ({
    list: world
      .islandsOf(user.uid)
      .filter((island) => may(island, user.uid, PERMISSION.ADMINISTRATOR))
      .map((island) => islandRecord(world, island, user.uid)),
  }),
  '/island/v3/island-folder/patch'({ fields, user }) {
    // The folders are replaced as a whole, not merged. Missing or malformed JSON throws before the
    // assignment, so the old folders remain.
    user.folders = JSON.parse(fields.json ?? '') as typeof user.folders
  },
  '/island/v3/user/@me/islands/sync-red-point': ({ user, world }) => ({
    list: world
      .islandsOf(user.uid)
      .map((island) => ({ islandId: island.id, latestContentTimestamp: latestContent(island) })),
  }),
  '/island/v4/islands/moulds': ({ world }) =>
    MOULDS.map(([title, description, mouldName], index) => ({
      islandMouldId: index + 1,
      title,
      description,
      mouldName,
      coverUrl: `${world.origin}/picture/banner/mould-${index + 1}.svg`,
    })),
  '/island/v4/islands/create'({ fields, user, world }) {
    // Trimming comes first so that a title of blanks is refused like an empty one.
    const title = fields.title?.trim()
    if (!title) refuse(STATUS.refused, '群名不能为空')
    const { description = '', coverUrl = '' } = fields
    const island = world.addIsland({ title, description, coverUrl, uid: user.uid })
    // Has to run before the record is built, so that the answer describes the island with its
    // groups and channels in place.
    furnish(world, island)
    return { island: islandRecord(world, island, user.uid) }
  },
  '/island/v4/islands/{islandId}/update'(call) {
    const { fields, world, user, publish } = call
    const island = islandFor(call, PERMISSION.ADMINISTRATOR)
    // An omitted field keeps its value, while an empty string replaces it, which is how a
    // description or picture is cleared.
    for (const name of SETTINGS.text) island[name] = fields[name] ?? island[name]
    // The same rule for numbers, with one difference: an empty string is converted to 0.
    for (const name of SETTINGS.number) island[name] = Number(fields[name] ?? island[name])
    // Unlike the fields above, this is a boolean: '1' opens the island, and any other value that
    // is sent closes it.
    if (fields.open !== undefined) island.open = Number(fields.open) === 1
    // The number and its title change together so they cannot drift apart. Type '3' takes
    // games[2], and a number outside the catalogue gives an empty title.
    if (fields.type) Object.assign(island, { type: Number(fields.type), typeName: gameTitle(fields.type) })
    logAction(call, island, { kind: 4, content: '修改了群资料' })
    // The published record is built without a viewer because it goes to the whole island; the
    // caller's own answer is built for their uid.
    publish.island(island, ITEM.islandInfo, islandRecord(world, island))
    return { island: islandRecord(world, island, user.uid) }
  },
  '/island/v3/islands/{islandId}/update/permission'(call) {
    const island = islandFor(call, PERMISSION.MANAGE_ROLES)
    island.permission = parseHex(call.fields.permission)
    // The message carries ids and not the new permission value.
    call.publish.island(island, ITEM.islandPermission, { id: island.id, islandId: island.id })
  },
  '/island/v3/islands/{islandId}/dismiss'(call) {
    // Uses islandOf because ownership is what counts here: an administrator who is not the owner
    // is refused below.
    const island = islandOf(call)
    if (island.uid !== call.user.uid) refuse(STATUS.noPermission, '只有群主可以解散群')
    // Published before the members are cleared, while the island still has its member list.
    call.publish.island(island, ITEM.islandDismiss, { islandId: island.id })
    // The island is flagged and emptied but not deleted, so its id can still be found in
    // world.islands.
    island.dismissed = true
    island.members.clear()
  },
  '/island/v3/web/islands/discovery': {
    open: ({ fields, world, user }) => {
      const { list, page } = numberedPage(discoverable(world), fields.p, Number(fields.size) || 24)
      return { page, list: list.map((island) => islandRecord(world, island, user?.uid)) }
    },
  },
  '/island/v3/web/islands/discovery/search': {
    open({ fields, world, user }) {
      const query = (fields.query ?? '').trim().toLowerCase()
      // The fields are joined into one lower-case text, so part of a group number also matches:
      // '12' finds 5123. An empty query is contained in any text and returns all discoverable
      // islands.
      const hits = discoverable(world).filter(({ title, description, typeName, gNo }) =>
        `${title} ${description} ${typeName} ${gNo}`.toLowerCase().includes(query),
      )
      const { list, page } = numberedPage(hits, fields.p, Number(fields.size) || 24)
      return { page, list: list.map((island) => islandRecord(world, island, user?.uid)) }
    },
  },
  '/island/islandRecommend': {
    isForSite: true,
    // Limited to verified islands that have not been dismissed, and sent without paging.
    open: ({ world, user }) => ({
      list: discoverable(world)
        .filter(({ verified }) => verified)
        .map((island) => islandRecord(world, island, user?.uid)),
    }),
  },
  '/island/speak/rule': { open: (call) => islandOf(call).speakRule ?? DEFAULT_SPEAK_RULE },
  '/island/speak/rule/save'(call) {
    const island = islandFor(call, PERMISSION.ADMINISTRATOR)
    const { link, share, twoDimensional, shieldingWordState, shieldingWord, memberList, identityGroup } =
      call.fields
    // The rule is replaced as a whole. The three list fields stay JSON text, and an absent or
    // empty one is stored as '[]'.
    island.speakRule = {
      link: Number(link),
      share: Number(share),
      twoDimensional: Number(twoDimensional),
      shieldingWordState: Number(shieldingWordState),
      shieldingWord: shieldingWord || '[]',
      memberList: memberList || '[]',
      identityGroup: identityGroup || '[]',
    }
  },
  '/page/info/{islandId}': { open: (call) => homepageOf(call.world, islandOf(call)) },
  '/g/v1/island/function/white': {
    open: () => ({ editResChannel: true, editResChannelJs: true, editIslandHomePageTemplate: true }),
  },
}
