/*
 * Serves clock-in tasks: who may create them, taking part, and the statistics on who did. Each
 * world keeps its tasks and, per island, the holders of the right to create. A task stores raw
 * logs of uid and time; counts, streaks and ranks are computed from these at each read, by
 * `record` for one viewer and by `asked` for the questions about many people. Days are calendar
 * days in the server's local time.
 */
import type { ClockInTask } from '../../../app/gadget/clock_sign/api'
import { PERMISSION, STATUS } from '../codes'
import { refuse, type Call, type Endpoints } from '../http'
import { islandOf, memberOf } from '../lookup'
import { pageOf } from '../paging'
import { may } from '../permissions'
import { facesIn, flag } from '../records'
import type { Account, Island } from '../types'
import { perWorld, type World } from '../world'

/**
 * A single task is done once for good, a daily one once per day; `endTime` is read differently for
 * the two as well.
 */
const SINGLE = 1
const DAILY = 2
/**
 * The value of the list request's `type` that asks for the viewer's own tasks. It has nothing to
 * do with `DAILY`, which is also 2.
 */
const MINE = 2
/**
 * The questions that `asked` answers. The first two look at one day, the other two at a span of
 * days together with the least number in `days`.
 */
const MODE = { clocked: 1, notClocked: 2, inARow: 3, total: 4 }
const ISLAND = 1001
const HOUR = 3_600_000
const DAY = 24 * HOUR

/**
 * What is kept of a task; all that depends on the viewer is added by `record`.
 */
interface Task extends Pick<
  ClockInTask,
  'id' | 'islandId' | 'uid' | 'title' | 'content' | 'type' | 'startTime' | 'endTime'
> {
  resourceJson: string
  /** Who may take part; empty for everybody. */
  members: number[]
  /**
   * Not sorted by time: the seeded logs run person by person, newest first. Code that needs an
   * order sorts a copy.
   */
  logs: { uid: number; time: number }[]
}

/** The start of a day that lies some days after today. */
const day = (offset: number) => {
  // The `Date` constructor carries days over month ends: on 3 March an offset of -3 gives day 0,
  // the last of February. Counting by calendar also gives midnight on days that don't have 24
  // hours.
  const date = new Date()
  return new Date(date.getFullYear(), date.getMonth(), date.getDate() + offset).getTime()
}
/**
 * A key for the local calendar day, so that two times on the same day compare as equal.
 */
const dateOf = (time: number) => new Date(time).toDateString()

const clockIns = perWorld((world) => {
  const island = world.islands.get(ISLAND)!
  const people = [...island.members.keys()].filter((uid) => !world.accounts.get(uid)?.bot)
  const task = (fields: Partial<Task>): Task => ({
    id: world.nextNumber(),
    islandId: island.id,
    uid: island.uid,
    title: '',
    content: '',
    type: DAILY,
    resourceJson: '[]',
    startTime: day(0),
    endTime: day(0),
    members: [],
    logs: [],
    ...fields,
  })
  // Six people keep the habit for thirty days, each with gaps of their own.
  const habits = people
    .slice(0, 6)
    .flatMap((uid, place) =>
      Array.from({ length: 30 }, (_, ago) => ({ uid, time: day(-ago) + (7 + place) * HOUR })).filter(
        ({ time }, ago) => time < Date.now() && (ago === 0 ? place > 2 : ago % (place + 3) !== 0),
      ),
    )
  // `holders` lists who may create tasks without managing members. In `habits`, the person at
  // place 0 clocks in at seven and misses today and every third day before; the one at place 3
  // clocks in at ten, today included once it is past ten, and misses every sixth.
  return {
    holders: new Map([[island.id, people.slice(1, 3)]]),
    /** Newest first. */
    tasks: [
      task({
        title: '每天练枪半小时',
        content: '靶场、死斗、创意工坊都可以。打完回来点一下，坚持三十天，我们看看谁的手最稳。',
        resourceJson: JSON.stringify([`${world.origin}/picture/photo/靶场.png`]),
        startTime: day(-29),
        endTime: day(10),
        logs: habits,
      }),
      task({
        uid: people[1],
        title: '周末开荒签到',
        content: '八点集合，到了就点。',
        type: SINGLE,
        startTime: Date.now() - HOUR,
        endTime: Date.now() + 1.5 * HOUR,
        logs: people.slice(4, 9).map((uid, place) => ({ uid, time: Date.now() - place * 60_000 })),
      }),
      task({ title: '下个月早睡计划', content: '十二点前下线。', startTime: day(3), endTime: day(33) }),
      task({ title: '上周的战队日志', type: SINGLE, startTime: day(-9), endTime: day(-2) }),
    ],
  }
})

/**
 * Read the list through this each time: deleting puts a new array in place, so one kept from
 * earlier would be stale.
 */
const tasksIn = (world: World) => clockIns(world).tasks
function taskOf({ params, world }: Pick<Call, 'params' | 'world'>) {
  const task = tasksIn(world).find(({ id }) => id === Number(params.taskId))
  return task ?? refuse(STATUS.refused, '打卡不存在')
}
const islandOfTask = (world: World, { islandId }: Task) => world.islands.get(islandId)!

/**
 * Either the right to manage members or a place among the holders is enough. An island without an
 * entry in `holders` has none.
 */
const mayCreate = (world: World, island: Island, uid: number) =>
  may(island, uid, PERMISSION.MANAGE_MEMBERS) ||
  Boolean(clockIns(world).holders.get(island.id)?.includes(uid))

/**
 * One person's times, in the order in which they were stored.
 */
const logsOf = ({ logs }: Task, uid: number) => logs.filter((log) => log.uid === uid).map(({ time }) => time)

/** The days in a row up to the last one, which is today or yesterday. */
function daysInARow(times: number[]): number {
  // A set of days makes several logs on one day count once.
  const dates = new Set(times.map(dateOf))
  // A day that isn't over yet doesn't break the streak. Clocked in today and on the two days
  // before, `from` runs from 0 to -3, which gives 3. With only yesterday and the day before, it
  // runs from -1 to -3, which gives 2. With neither today nor yesterday the loop doesn't run, and
  // the result is 0.
  let from = dates.has(dateOf(day(0))) ? 0 : -1
  const first = from
  while (dates.has(dateOf(day(from)))) from--
  return first - from
}

/**
 * Today's logs, earliest first. `filter` has made a new array, so the sort doesn't touch the
 * task's own.
 */
const today = ({ logs }: Task) =>
  logs.filter(({ time }) => time >= day(0)).sort((one, other) => one.time - other.time)

/**
 * Shapes a task for one viewer. The list of allowed members and other people's logs are left out;
 * only the viewer's own times go along. `rank` counts from 1 among today's logs and is 0 for
 * somebody without one, since `findIndex` gives -1 then.
 */
function record(world: World, task: Task, viewer: Account | undefined) {
  const { members: _, logs, ...fields } = task
  const uid = viewer?.uid ?? 0
  const own = logsOf(task, uid)
  // Decides what `hasClocked` means: a log from today for a daily task, any log at all for a
  // single one.
  const isDaily = task.type === DAILY
  return {
    ...fields,
    ...facesIn(world, islandOfTask(world, task), task.uid),
    clockedCount: new Set(logs.map((log) => log.uid)).size,
    hasClocked: flag(isDaily ? own.some((time) => time >= day(0)) : own.length > 0),
    continuousCount: daysInARow(own),
    rank: today(task).findIndex((log) => log.uid === uid) + 1,
    clockInLogs: own,
  }
}

/**
 * Only the creator may change or delete a task; rights on the island don't help here.
 */
function ownTask(call: Call) {
  const task = taskOf(call)
  return task.uid === call.user.uid ? task : refuse(STATUS.noPermission, '没有权限')
}

/** Whom a question about a task names; `days` is a least number. */
function asked(call: Call) {
  const { fields, world } = call
  const task = taskOf(call)
  const mode = Number(fields.type)
  // Without a start date this is undefined, and `isMeant` then lets every log through, whatever
  // the end date says.
  const begin = Number(fields.startDate) || undefined
  // The end is exclusive: a day is added so that the last day counts in full. Without an end date
  // the span is the single day from `begin`.
  const end = (Number(fields.endDate) || begin || 0) + DAY
  const isMeant = ({ time }: { time: number }) =>
    begin === undefined ||
    (mode === MODE.clocked || mode === MODE.notClocked
      ? dateOf(time) === dateOf(begin)
      : time >= begin && time < end)
  // Sorted by time, so that the last entry of `timesOf` is a person's newest.
  const logs = task.logs.filter(isMeant).sort((one, other) => one.time - other.time)
  const timesOf = (uid: number) => logs.filter((log) => log.uid === uid).map(({ time }) => time)
  // One row per log, not per person; the other questions answer with one row per person.
  if (mode === MODE.clocked) return logs
  // Those who could have taken part: the island's members without bots, narrowed to the task's own
  // list if it has one.
  const people = [...islandOfTask(world, task).members.keys()].filter(
    (uid) => !world.accounts.get(uid)?.bot && (!task.members.length || task.members.includes(uid)),
  )
  // Missing or zero means at least one day.
  const needed = Number(fields.days) || 1
  const fits = (uid: number) => {
    const times = timesOf(uid)
    if (mode === MODE.notClocked) return times.length === 0
    // `total` counts different days, with or without gaps; otherwise the days have to follow each
    // other.
    return (mode === MODE.total ? new Set(times.map(dateOf)).size : longestRun(times)) >= needed
  }
  // The time is the newest log within the span, or 0 for people who have none.
  return people.filter(fits).map((uid) => ({ uid, time: timesOf(uid).at(-1) ?? 0 }))
}

function longestRun(times: number[]): number {
  const dates = new Set(times.map(dateOf))
  let longest = 0
  // Walks back day by day from every time. A run is counted in full from its last day, so the
  // maximum finds it: for days 1, 2, 3 and 5 the walk from 3 gives 3 and the one from 5 gives 1.
  // No times give 0.
  for (const time of times) {
    let run = 0
    while (dates.has(dateOf(time - run * DAY))) run++
    longest = Math.max(longest, run)
  }
  return longest
}

export const clockInTasks: Endpoints = {
  '/islandGadget/clockin/{islandId}/create'(call) {
    const { fields, user, world } = call
    const island = islandOf(call)
    if (!mayCreate(world, island, user.uid)) refuse(STATUS.noPermission, '没有权限')
    if (!fields.title?.trim()) refuse(STATUS.refused, '标题不能为空')
    const id = world.nextNumber()
    // Goes in front, as the list is newest first. A type other than `DAILY` becomes `SINGLE`.
    // Empty parts of the member list are dropped before `Number` would turn them into 0; otherwise
    // a task meant for everybody would be limited to uid 0.
    tasksIn(world).unshift({
      id,
      islandId: island.id,
      uid: user.uid,
      title: fields.title ?? '',
      content: fields.content ?? '',
      resourceJson: fields.resourceJson ?? '[]',
      type: Number(fields.type) === DAILY ? DAILY : SINGLE,
      startTime: Number(fields.startTime),
      endTime: Number(fields.endTime),
      members: (fields.memberArrStr ?? '').split(',').filter(Boolean).map(Number),
      logs: [],
    })
    return { taskId: id }
  },
  '/islandGadget/clockin/{islandId}/taskList': {
    open(call) {
      const { fields, user, world } = call
      const { id } = islandOf(call)
      const tasks = tasksIn(world).filter(
        (task) => task.islandId === id && (Number(fields.type) !== MINE || task.uid === user?.uid),
      )
      const { list, ...page } = pageOf(tasks, fields.context, Number(fields.size) || 10)
      return { ...page, list: list.map((task) => record(world, task, user)) }
    },
  },
  '/islandGadget/clockin/{islandId}/hasPermission': {
    open(call) {
      const { user, world } = call
      return { hasPermission: Boolean(user && mayCreate(world, islandOf(call), user.uid)) }
    },
  },
  '/islandGadget/clockin/{islandId}/permissions'(call) {
    const island = islandOf(call)
    // Names only the holders, not those who may create tasks through their right to manage
    // members. All come at once, hence no further page.
    const uids = clockIns(call.world).holders.get(island.id) ?? []
    return { list: uids.map((uid) => facesIn(call.world, island, uid)), hasMore: false, context: '' }
  },
  '/islandGadget/clockin/{islandId}/permission/add': (call) => setHolder(call, true),
  '/islandGadget/clockin/{islandId}/permission/remove': (call) => setHolder(call, false),

  '/islandGadget/clockin/{taskId}/task': {
    open: (call) => ({ clockInTask: record(call.world, taskOf(call), call.user) }),
  },
  '/islandGadget/clockin/{taskId}/update'(call) {
    const { title = '', content = '', resourceJson = '[]' } = call.fields
    // These three fields are replaced together, so one that the client leaves out is emptied.
    // Type, times, members and logs stay.
    Object.assign(ownTask(call), { title, content, resourceJson })
  },
  '/islandGadget/clockin/{taskId}/delete'(call) {
    // Refuses an unknown task or one of somebody else before the list is rebuilt without it.
    const task = ownTask(call)
    clockIns(call.world).tasks = tasksIn(call.world).filter((other) => other !== task)
  },
  '/islandGadget/clockin/{taskId}'(call) {
    const { user, world } = call
    const task = taskOf(call)
    memberOf(islandOfTask(world, task), user.uid)
    // A daily task's `endTime` marks the start of its last day, which still counts in full; a
    // single task closes at the very moment.
    const isLate = task.type === DAILY ? Date.now() >= task.endTime + DAY : Date.now() > task.endTime
    if (isLate) refuse(STATUS.refused, '打卡已结束')
    if (Date.now() < task.startTime) refuse(STATUS.refused, '打卡暂未开始')
    if (task.members.length && !task.members.includes(user.uid))
      refuse(STATUS.noPermission, '仅限特定人员参加')
    // Asks `record`, so that the refusal and the `hasClocked` shown to the client follow the same
    // rule.
    if (record(world, task, user).hasClocked) refuse(STATUS.refused, '已经打过卡了')
    // Has to come before the second `record`, whose rank, streak and count then include this log.
    task.logs.push({ uid: user.uid, time: Date.now() })
    return { clockInTask: record(world, task, user) }
  },
  '/islandGadget/clockin/{taskId}/log/detail'(call) {
    const { fields, world } = call
    const island = islandOfTask(world, taskOf(call))
    const { list, ...page } = pageOf(asked(call), fields.context, Number(fields.size) || 10)
    return {
      ...page,
      list: list.map(({ uid, time }) => ({ ...facesIn(world, island, uid), createTime: time })),
    }
  },
  '/islandGadget/clockin/{taskId}/user/{userId}/log/detail'(call) {
    const { params, world } = call
    const task = taskOf(call)
    // The streak and the list below both come from the logs of the user named in the path, not of
    // the caller.
    const own = logsOf(task, Number(params.userId))
    return {
      logDetail: {
        ...facesIn(world, islandOfTask(world, task), Number(params.userId)),
        continuousCount: daysInARow(own),
        startTime: task.startTime,
        endTime: task.endTime,
        clockInLogList: own,
      },
    }
  },
}

function setHolder(call: Call, isHolder: boolean) {
  const { fields, user, world } = call
  const island = islandOf(call)
  // Only the island's owner hands the right out or takes it back; holders can't pass it on.
  if (island.uid !== user.uid) refuse(STATUS.noPermission, '没有权限')
  const uid = memberOf(island, Number(fields.userId)).uid
  // The uid is taken out in both cases. Adding then puts it at the end, so adding somebody twice
  // still leaves one entry.
  const others = (clockIns(world).holders.get(island.id) ?? []).filter((other) => other !== uid)
  clockIns(world).holders.set(island.id, isHolder ? [...others, uid] : others)
}
