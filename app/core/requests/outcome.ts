import { ApiError, httpHooks } from './http'

/** Finds at the service what a call has done. `reply` is the call's, or as much of it as shows there. */
export type Look<Reply> = () => Promise<{ reply: Reply } | undefined>

/** Long ids come as a text beside the number, which rounds. */
const keyOf = (row: unknown) => {
  const { ids, id } = Object(row) as { ids?: unknown; id?: unknown }
  return String(ids ?? id ?? JSON.stringify(row))
}

/**
 * Reads the rows that are there before a call, to find the new one by its id afterwards. Rows without an id, such as
 * bills, may be alike. Only rows of the user's own: somebody else's must not pass for what this call has done.
 */
export function newAmong<Row>(read: () => Promise<Row[]>): Promise<Look<undefined>>
export function newAmong<Row, Reply>(
  read: () => Promise<Row[]>,
  replyOf: (row: Row) => Reply | Promise<Reply>,
): Promise<Look<Reply>>
export async function newAmong<Row, Reply>(
  read: () => Promise<Row[]>,
  replyOf?: (row: Row) => Reply | Promise<Reply>,
): Promise<Look<Reply | undefined>> {
  const before = (await read()).map(keyOf)
  return async () => {
    const known = [...before]
    const row = (await read()).find((one) => {
      const place = known.indexOf(keyOf(one))
      if (place >= 0) known.splice(place, 1)
      return place < 0
    })
    return row === undefined ? undefined : { reply: await replyOf?.(row) }
  }
}

const ASK_AGAIN_MS = 2000
/** A request may be slow. When it doesn't show by now, the user is told to look, and the button is free again. */
const LOOKS_AT_LEAST = 6
/** A gateway gives up long before the service does, so it may still show as late as this. */
const LOOKS_AT_MOST = 60
/** For so long a button waits for a service that is out of reach. */
const PATIENCE_MS = 30_000

const TEXTS = {
  checking: '网络不稳定，正在确认是否成功',
  late: '暂时无法确认是否成功，网络恢复后会告诉你',
  done: '刚才的操作已经成功',
  unknown: '无法确认是否成功，请先查看记录',
}
const tell = (text: keyof typeof TEXTS) => httpHooks.toast({ message: TEXTS[text] })
const wait = (ms: number) => new Promise<void>((done) => setTimeout(done, ms))

/** Nobody knows whether the service has done it. */
export const isUnanswered = (error: unknown): error is ApiError =>
  error instanceof ApiError && error.err !== undefined

/** The service has answered that it doesn't do it. */
export const isRefused = (error: unknown): error is ApiError =>
  error instanceof ApiError && error.status !== undefined

/** Asks until the service answers. A refusal rejects. */
export async function untilAnswered<T>(read: () => Promise<T>): Promise<T> {
  for (;;) {
    try {
      return await read()
    } catch (error) {
      if (!isUnanswered(error)) throw error
      await wait(ASK_AGAIN_MS)
    }
  }
}

/** For each group of calls the one whose outcome isn't known, and whether others wait for it. */
const open = new Map<unknown, { isHolding: boolean }>()

/** Looks for what was done and gives it, or nothing when the user has been told that nobody knows. */
function find<Reply>(group: unknown, look: Look<Reply>): Promise<{ reply: Reply } | undefined> {
  const own = { isHolding: true }
  open.set(group, own)
  return new Promise((settle) => {
    let isSettled = false
    function giveUp(text: 'late' | 'unknown') {
      if (!own.isHolding) return
      own.isHolding = text === 'late'
      tell(text)
      isSettled = true
      settle(undefined)
    }
    const timers = [setTimeout(tell, ASK_AGAIN_MS / 2, 'checking'), setTimeout(giveUp, PATIENCE_MS, 'late')]
    const stopTimers = () => timers.forEach(clearTimeout)

    async function search() {
      // The next call of the group ends it: the two could not be told apart.
      for (let looks = 1; open.get(group) === own && looks <= LOOKS_AT_MOST; looks++) {
        const found = await untilAnswered(look)
        if (found) return found
        if (looks === LOOKS_AT_LEAST) {
          stopTimers()
          giveUp('unknown')
        }
        await wait(ASK_AGAIN_MS)
      }
    }
    search()
      .then((found) => {
        if (!found) return giveUp('unknown')
        if (isSettled) tell('done')
        settle(found)
      })
      .catch(() => giveUp('unknown'))
      .finally(() => {
        stopTimers()
        if (open.get(group) === own) open.delete(group)
      })
  })
}

/**
 * A call that must not be done twice: it makes something, or costs something. When its answer gets lost, `prepare`, which
 * reads the state before it, tells how to find what it has done. So it resolves only when that is done, and rejects
 * otherwise; the user has then been told. Calls of one `group` wait for an outcome that isn't known yet.
 */
export function once<Sent extends unknown[], Reply, Found>(
  send: (...sent: Sent) => Promise<Reply>,
  prepare: (...sent: Sent) => Promise<Look<Found>>,
  group: unknown = send,
): (...sent: Sent) => Promise<Reply | Found> {
  return async (...sent) => {
    if (open.get(group)?.isHolding) {
      tell('late')
      throw new ApiError({ err: new Error('an earlier call has no answer yet'), isTold: true })
    }
    const look = await prepare(...sent)
    open.delete(group)
    try {
      return await send(...sent)
    } catch (error) {
      if (!isUnanswered(error)) throw error
      const found = await find(group, look)
      if (!found) throw new ApiError({ err: error.err, isTold: true })
      return found.reply
    }
  }
}

/** The same for what costs bells, mileage or points. Its traces are bills, so one payment waits for the other. */
export const payOnce = <Sent extends unknown[], Reply, Found>(
  send: (...sent: Sent) => Promise<Reply>,
  prepare: (...sent: Sent) => Promise<Look<Found>>,
) => once(send, prepare, 'payments')

/**
 * A call that removes something, which can't be done twice. When its answer gets lost, `read` asks for the thing: the
 * service refuses what has gone, or `read` gives false for it.
 */
export const removal =
  <Sent extends unknown[]>(
    send: (...sent: Sent) => Promise<unknown>,
    read: (...sent: Sent) => Promise<unknown>,
  ) =>
  async (...sent: Sent): Promise<void> => {
    try {
      await send(...sent)
    } catch (error) {
      if (!isUnanswered(error)) throw error
      const isThere = await read(...sent).then(Boolean, (failure) => !isRefused(failure))
      if (isThere) throw error
    }
  }
