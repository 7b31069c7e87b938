/*
 * Keeps each island's level rules and answers for levels, experience tasks and the ranking. The
 * handlers reach the rules through rulesOf, which creates them on first use and returns the stored
 * object, so what an update assigns is seen by the next read. Updates ask for ADMINISTRATOR
 * through islandFor, reads go through islandOf. A member's level comes from the member; the rules
 * add names and thresholds, so editing them here moves nobody to another level.
 */
import type { ExpConfigItem } from '../../../app/gadget/level/api'
import type { RankConfigItem } from '../../../app/gadget/runtime/api'
import { PERMISSION } from '../codes'
import type { Endpoints } from '../http'
import { islandFor, islandOf, memberOf } from '../lookup'
import { pageOf } from '../paging'
import { facesIn, levelName } from '../records'
import type { Island, Member } from '../types'
import { perWorld, type World } from '../world'

const LEVELS = 30
/**
 * Scales the default thresholds, which grow with the square of the levels passed: level 1 needs 0,
 * level 2 needs 40, level 3 needs 160 and level 30 needs 33640.
 */
const STEP = 40

interface Rules {
  isOpen: boolean
  tasks: ExpConfigItem[]
  /**
   * Sorted by level from 1 without gaps, because the entry for a level is looked up at index level
   * - 1.
   */
  levels: RankConfigItem[]
}

/**
 * A function and not a constant, so that islands don't share one object and an update to one can't
 * show up in another.
 */
const newRules = (): Rules => ({
  isOpen: true,
  tasks: [
    { description: '在文字频道发言', count: 1, limit: 10, isOpen: 1 },
    { description: '在语音频道停留10分钟', count: 5, limit: 30, isOpen: 1 },
    { description: '发布帖子', count: 10, limit: 20, isOpen: 1 },
    { description: '收到礼物', count: 3, limit: 15, isOpen: 0 },
    { description: '系统补发', count: 0, limit: 0, isOpen: 1 },
  ],
  levels: Array.from({ length: LEVELS }, (_, place) => ({
    level: place + 1,
    require: STEP * place ** 2,
    name: levelName(place + 1) ?? '',
  })),
})
const islands = perWorld(() => new Map<number, Rules>())
function rulesOf(world: World, { id }: Island): Rules {
  const rules = islands(world).get(id) ?? newRules()
  islands(world).set(id, rules)
  return rules
}

/**
 * A level beyond the configured list gets an empty name.
 */
function rankEntry(world: World, island: Island, { uid, level }: Member) {
  const { levels } = rulesOf(world, island)
  return { ...facesIn(world, island, uid), level, levelName: levels[level - 1]?.name ?? '' }
}
/**
 * Bots are left out. Equal levels go by the lower uid, which keeps the order fixed from page to
 * page: uid 9 and uid 3 at level 5 and uid 4 at level 7 rank as 4, 3, 9.
 */
const ranking = (world: World, island: Island) =>
  [...island.members.values()]
    .filter(({ uid }) => !world.accounts.get(uid)?.bot)
    .sort((one, other) => other.level - one.level || one.uid - other.uid)

/** Levels and experience of an island. */
export const levels: Endpoints = {
  '/island/v3/islands/{islandId}/system/exp/isOpen': {
    open: (call) => ({ expOpen: Number(rulesOf(call.world, islandOf(call)).isOpen) }),
  },
  '/island/v3/islands/{islandId}/system/exp/update'(call) {
    const island = islandFor(call, PERMISSION.ADMINISTRATOR)
    rulesOf(call.world, island).isOpen = Number(call.fields.expOpen) === 1
  },
  '/island/v3/islands/{islandId}/config/exp/list': (call) => ({
    list: rulesOf(call.world, islandOf(call)).tasks,
  }),
  '/island/v3/islands/{islandId}/config/exp/update'(call) {
    const island = islandFor(call, PERMISSION.ADMINISTRATOR)
    // The sent list replaces the old one entirely; a missing field empties it.
    rulesOf(call.world, island).tasks = JSON.parse(call.fields.expConfigJson ?? '[]') as ExpConfigItem[]
  },
  '/island/v2/island/{islandId}/config/rank/list': {
    open: (call) => ({ list: rulesOf(call.world, islandOf(call)).levels }),
  },
  '/island/v3/islands/{islandId}/config/rank/update'(call) {
    const island = islandFor(call, PERMISSION.ADMINISTRATOR)
    rulesOf(call.world, island).levels = JSON.parse(call.fields.rankConfigJson ?? '[]') as RankConfigItem[]
  },
  '/island/v2/user/{otherUid}/island/exp/rank'(call) {
    const { params, world } = call
    const island = islandOf(call)
    const member = memberOf(island, Number(params.otherUid))
    const { levels: steps, tasks } = rulesOf(world, island)
    // Levels count from 1 and indexes from 0, so the index equal to the level is already the next
    // entry. After the last level there is none, which makes isFull 1.
    const next = steps[member.level]
    // Experience is derived from the level, half a STEP above its threshold: with the default
    // rules a member at level 2 shows 60 of the 160 that level 3 needs.
    const currentExp = (steps[member.level - 1]?.require ?? 0) + STEP / 2
    // Progress in the tasks is made up too: the first shows its full limit, the others their
    // index, so the default five show 10, 1, 2, 3 and 4. With no next level, upgradeExp equals
    // currentExp.
    return {
      exp: {
        ...facesIn(world, island, member.uid),
        currentLevel: member.level,
        currentLevelName: steps[member.level - 1]?.name ?? '',
        nextLevel: next?.level ?? 0,
        nextLevelName: next?.name ?? '',
        isFull: next ? 0 : 1,
        currentExp,
        upgradeExp: next?.require ?? currentExp,
        rankList: ranking(world, island)
          .slice(0, 3)
          .map(({ uid }) => ({ avatarUrl: world.accounts.get(uid)?.avatarUrl ?? '' })),
        expConfigList: tasks.map((task, place) => ({ ...task, obtain: place === 0 ? task.limit : place })),
      },
    }
  },
  '/island/v2/island/{islandId}/rank/list'(call) {
    const { fields, world } = call
    const island = islandOf(call)
    const { list, ...page } = pageOf(ranking(world, island), fields.context, Number(fields.size) || 10)
    return { ...page, list: list.map((member) => rankEntry(world, island, member)) }
  },
}
