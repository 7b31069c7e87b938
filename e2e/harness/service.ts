import type { Fault } from '../../dev/service/control'
import { createCaller } from '../../dev/service/caller'

interface Account {
  uid: number
  nickName: string
  mobile: string
  token: string
}

/** What the developers' doors answer that answer something. */
interface DoorAnswers {
  island: { islandId: number; channelId: number }
  say: { ids: string[] }
  cut: { connections: number }
}

/** How tests of all kinds speak with the service at this address. */
export async function talkTo(origin: string) {
  const accounts = (await (await fetch(`${origin}/dev/accounts`)).json()) as Account[]

  function accountOf(name: string): Account {
    const account = accounts.find(({ nickName }) => nickName === name)
    if (!account) throw new Error(`No seeded account is called ${name}`)
    return account
  }
  /** Gives orders at a developers' door of the service: `door('say', { channelId, lines })`. */
  async function door<Name extends string>(name: Name, orders: object) {
    const reply = await fetch(`${origin}/dev/${name}`, { method: 'POST', body: JSON.stringify(orders) })
    if (!reply.ok) throw new Error(`The service has no door ${name}`)
    return (await reply.json()) as Name extends keyof DoorAnswers ? DoorAnswers[Name] : object
  }
  return {
    accounts,
    accountOf,
    door,
    /** Has the service refuse, delay or cut the next calls of a path: `order({ path, status: -5, message })`. */
    order: (fault: Partial<Fault>) => door('fault', fault),
    /** Keeps an import, publishing in bulk or a draw from ending until the function that this gives is called. */
    async holdWork() {
      await door('work', { isHeld: true })
      return () => door('work', { isHeld: false })
    },
    /** Calls the service as one of its people. */
    callerOf: (who: string | Account) => createCaller(origin, typeof who === 'string' ? accountOf(who) : who),
  }
}
