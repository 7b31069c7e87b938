/*
 * Serves a catalogue of villagers and the marks that users put on them. The villagers are parsed
 * once from a text table, while `boards` keeps three maps for a world, from uid to villager ids.
 * Reading and flipping marks both go through `marked`, which hands out the live set.
 * `villagerRecord` joins a villager with the marks and with the posts about moving, so a record
 * shows the state at the time of the call and depends on who asks.
 */
import type { VillagerRecord } from '../../../app/gadget/runtime/api'
import { STATUS } from '../codes'
import { emojiFile } from '../game-pictures'
import { refuse, type Call, type Endpoints } from '../http'
import { pageOf } from '../paging'
import type { Account } from '../types'
import { perWorld, type World } from '../world'
import { MOVING, pageOfPosts, postsIn, type KeptPost } from './posts'

/**
 * Names the cells after emoji and name, in the order of the table. An empty cell must keep its
 * bar, or later values land in the wrong column.
 */
const COLUMNS =
  'englishName japaneseName gender birthMonth birthDate race nature petPhrase favColor1 favColor2 favStyle favStyle2 likes'
/**
 * Makes numbers of digits, since the list compares `birthMonth` as a number. An empty cell has no
 * digit and stays text instead of becoming 0.
 */
const toValue = (text = '') => (/^\d+$/.test(text) ? Number(text) : text)
const VILLAGERS = `
🐱|团子|Dango|だんご|0|3|14|猫|元气|喵呜|蓝色|红色|可爱||128
🐶|奶盖|Latte|ラテ|1|7|2|狗|悠闲|汪啦|黄色||休闲|可爱|96
🐻|船长|Captain|キャプテン|1|12|31|熊|暴躁|起锚|棕色|蓝色|帅气||41
🐰|雪糕|Sorbet|ソルベ|0|1|9|兔子|普通|蹦蹦|白色|红色|可爱|优雅|203
🐧|博士|Doctor|ハカセ|1|10|5|企鹅|自恋|诸位|黑色||优雅||0
🦊|枫叶|Maple|メープル|0|11|23|狐狸|成熟|是吗|红色|棕色|优雅|休闲|77`
  .trim()
  .split('\n')
  .map((row, place) => {
    const [emoji = '', name = '', ...texts] = row.split('|')
    const values = COLUMNS.split(' ').map((column, at) => [column, toValue(texts[at])])
    // Ids follow the order of the rows, so a row put in the middle would hand existing marks to
    // other villagers.
    return { id: 1 + place, emoji, name, ...(Object.fromEntries(values) as Partial<VillagerRecord>) }
  })
type Villager = (typeof VILLAGERS)[number]

/** Whom the users like, live with and follow. */
const boards = perWorld((world) => {
  const [first = 0, ...others] = world.accounts.keys()
  const ids = VILLAGERS.map(({ id }) => id)
  // An account gets the villagers whose id + place doesn't divide by 3: the first has 1, 2, 4 and
  // 5, the second 1, 3, 4 and 6.
  const homes = [first, ...others].map((uid, place): [number, Set<number>] => [
    uid,
    new Set(ids.filter((id) => (id + place) % 3 > 0)),
  ])
  return {
    liked: new Map([[first, new Set(ids.slice(0, 2))]]),
    had: new Map(homes),
    followed: new Map([[first, new Set(ids.slice(2, 3))]]),
  }
})
type MarkName = keyof ReturnType<typeof boards>

const picture = ({ origin }: World, { emoji }: Villager) =>
  `${origin}/animal_crossing_mp/villager/${emojiFile(emoji)}`

/**
 * For a real uid the set is stored, so what a caller changes in it lasts. Uid 0, used without a
 * user, gets an empty set that isn't kept.
 */
function marked(world: World, name: MarkName, uid = 0) {
  const marks = boards(world)[name]
  const known = marks.get(uid) ?? new Set<number>()
  if (uid) marks.set(uid, known)
  return known
}

/** Whether a post tells that this villager moves away. */
const isMove =
  (id: number) =>
  ({ type, details }: KeptPost) =>
    type === MOVING && details.relatedExchangeId === id

/** The villagers on a user's island. */
export const villageOf = (world: World, uid: number) => marked(world, 'had', uid)

function villagerRecord(world: World, villager: Villager, uid?: number): VillagerRecord {
  const { id, emoji: _, likes = 0, ...facts } = villager
  const url = picture(world, villager)
  // Likes in this world come on top of the number in the table: villager 1 starts at 128 + 1 =
  // 129, since the first account likes it.
  const fans = [...boards(world).liked.values()].filter((liked) => liked.has(id)).length
  return {
    gender: 0,
    ...facts,
    id,
    iconUrl: url,
    picUrl: url,
    housePicUrl: `${world.origin}/animal_crossing_mp/villager/house/cover-${id}.png`,
    inHousePicUrl: `${world.origin}/animal_crossing_mp/villager/room/cover-${id}.png`,
    amiibo: id % 2 ? `No.${id}` : '',
    bio: '早起的鸟儿有虫吃，晚起的有早午餐。',
    hobby: ['音乐', '运动', '读书'][id % 3],
    favAlbum: '海边民谣',
    likes: likes + fans,
    liked: marked(world, 'liked', uid).has(id),
    had: marked(world, 'had', uid).has(id),
    followed: marked(world, 'followed', uid).has(id),
    countMoving: postsIn(world).filter(isMove(id)).length,
  }
}

const villagerOf = ({ params }: Pick<Call, 'params'>) =>
  VILLAGERS.find(({ id }) => id === Number(params.animalId)) ?? refuse(STATUS.refused, '村民不存在')

/** Sets a mark or takes it back, and gives what it is now. */
function flip(call: Call, name: MarkName): boolean {
  const { id } = villagerOf(call)
  const ids = marked(call.world, name, call.user.uid)
  // `delete` gives false when the mark wasn't there, and then it is added.
  if (!ids.delete(id)) ids.add(id)
  return ids.has(id)
}

/**
 * Distinct values in the order of the table, leaving out villagers without one.
 */
const options = (name: 'race' | 'nature') => [
  ...new Set(VILLAGERS.flatMap((villager) => villager[name] ?? [])),
]

export const villagers: Endpoints = {
  '/animalCrossing/animal/listV2': {
    open({ fields, user, world }: Call<Account | undefined>) {
      const { query = '', race, nature, gender = '-1', birthMonth, filter } = fields
      // Records are made before filtering because `had` and `followed` exist just on them. The
      // filters must hold together; a gender of "-1" and an empty query let everything through.
      const list = VILLAGERS.map((villager) => villagerRecord(world, villager, user?.uid)).filter(
        (villager) =>
          [villager.name, villager.englishName, villager.japaneseName].some((name) =>
            name?.toLowerCase().includes(query.toLowerCase()),
          ) &&
          (!race || villager.race === race) &&
          (!nature || villager.nature === nature) &&
          (gender === '-1' || Number(villager.gender) === Number(gender)) &&
          (!birthMonth || villager.birthMonth === Number(birthMonth)) &&
          (filter !== '1' || villager.had) &&
          (filter !== '2' || villager.followed),
      )
      return {
        ...pageOf(list, fields.context, Number(fields.size)),
        races: options('race'),
        natures: options('nature'),
      }
    },
  },
  '/animalCrossing/animal/{animalId}': {
    open: (call) => ({ animal: villagerRecord(call.world, villagerOf(call), call.user?.uid) }),
  },
  '/animalCrossing/animal/{animalId}/like': (call) => ({ status: flip(call, 'liked') ? 1 : 0 }),
  '/animalCrossing/animal/{animalId}/setHaveStatus': (call) => void flip(call, 'had'),
  '/animalCrossing/animal/{animalId}/follow': (call) => void flip(call, 'followed'),
  '/animalCrossing/user/{userId}/animalHave': {
    open({ params, world }) {
      // Goes by the user in the address, not by who is calling.
      const ids = villageOf(world, Number(params.userId))
      const list = VILLAGERS.filter(({ id }) => ids.has(id))
      return {
        list: list.map((villager) => ({
          id: villager.id,
          name: villager.name,
          iconUrl: picture(world, villager),
        })),
        count: list.length,
      }
    },
  },
  '/animalCrossing/exchange/newestAnimalMoving': {
    // Converted because `isMove` compares strictly with a number.
    open: (call) => pageOfPosts(call, isMove(Number(call.fields.relatedExchangeId))),
  },
}
