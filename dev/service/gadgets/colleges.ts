/*
 * Serves a college contest from fifty colleges kept per world, ten in each of five regions. The
 * rank and region calls take one region's colleges, order them by exp and shape them for the
 * caller. Only the help call changes anything: it adds the user to a college's supporters and
 * raises its exp, so later rankings shift. A user's choice has no field of its own; it is found by
 * searching the supporters.
 */
import type { College, CollegeRank } from '../../../app/gadget/activity_school/api'
import { STATUS } from '../codes'
import { refuse, type Endpoints } from '../http'
import { flag } from '../records'
import { perWorld, type World } from '../world'

/**
 * NAMES must have PER_REGION entries and KINDS must have REGIONS, or titles would contain
 * "undefined".
 */
const REGIONS = 5
const PER_REGION = 10
const FIRST_ISLAND = 8001
const FOR_CHOOSING = 100
const NAMES = '江南 滨海 北辰 云山 东湖 西岭 星河 青岚 白鹭 长风'.split(' ')
const KINDS = ['大学', '理工学院', '师范大学', '传媒学院', '财经大学']

interface Stored {
  islandId: number
  region: number
  title: string
  exp: number
  supporters: Set<number>
}

/** The campaign as it ended. */
const store = perWorld((): Stored[] =>
  Array.from({ length: REGIONS * PER_REGION }, (_, place) => {
    // Place 23 gives region index 2, stored as region 3, with islandId 8024 and exp 52000 - 3 *
    // 4300 - 2 * 170 = 38760.
    const region = Math.floor(place / PER_REGION)
    return {
      islandId: FIRST_ISLAND + place,
      region: region + 1,
      title: `${NAMES[place % PER_REGION]}${KINDS[region]}`,
      exp: 52_000 - (place % PER_REGION) * 4300 - region * 170,
      supporters: new Set(),
    }
  }),
)

/**
 * filter makes a new array, so the sort leaves the stored order alone, while the colleges in it
 * stay the stored objects that indexOf can find.
 */
const ranked = (world: World, region: number) =>
  store(world)
    .filter((college) => college.region === region)
    .sort((one, other) => other.exp - one.exp)
const record = (
  world: World,
  uid: number | undefined,
  { islandId, title, exp, supporters }: Stored,
): College => ({
  islandId,
  title,
  exp,
  coverUrl: `${world.origin}/picture/photo/${encodeURIComponent(title)}.png`,
  hasHelp: flag(supporters.has(uid ?? 0)),
})
const chosenBy = (world: World, uid: number) => store(world).find(({ supporters }) => supporters.has(uid))

export const colleges: Endpoints = {
  '/island/v4/activity/colleges/rank'({ user, world }): { collegeRankVO: CollegeRank } {
    const own = chosenBy(world, user.uid)
    const list = ranked(world, own?.region ?? 1)
    const place = own ? list.indexOf(own) : 0
    // The first is measured against the second, the second and third against the first, and
    // everyone lower against the third.
    const neighbour = list[place === 0 ? 1 : place <= 2 ? 0 : 2]!
    return {
      collegeRankVO: {
        region: own?.region ?? 0,
        exp: own ? FOR_CHOOSING : 0,
        collegeRank: place + 1,
        differenceExp: own ? Math.abs(own.exp - neighbour.exp) : 0,
        islandId: own?.islandId,
        islandTitle: own?.title,
        collegeList: list.map((college) => record(world, user.uid, college)),
      },
    }
  },
  '/island/v4/activity/regions/{regionId}/colleges': ({ params, user, world }) => ({
    list: ranked(world, Number(params.regionId)).map((college) => record(world, user.uid, college)),
  }),
  '/island/v4/activity/colleges/events': () => ({
    list: [
      { description: '发布动态', exp: 5, obtain: 5, limit: 5 },
      { description: '在语音频道停留五分钟', exp: 5, obtain: 2, limit: 5 },
      { description: '在文字频道发送消息', exp: 2, obtain: 0, limit: 10 },
    ],
  }),
  '/island/v4/activity/colleges/{islandId}/help'({ params, user, world }) {
    const college = store(world).find(({ islandId }) => islandId === Number(params.islandId))
    if (!college) refuse(STATUS.refused, '高校不存在')
    // One choice per user across all regions; chosenBy and hasHelp rely on it.
    if (chosenBy(world, user.uid)) refuse(STATUS.refused, '你已经助力过了')
    college.supporters.add(user.uid)
    college.exp += FOR_CHOOSING
  },
}
