import type { CDPSession, Page } from 'playwright-core'
import type { Figure } from '../../dev/run/bench'
import { median } from './frames'
import { open, withIsland } from './large-island'

const LARGE = 1000
const SMALL = 30
const ROUNDS = 5

type Act = (page: Page) => Promise<unknown>

const press =
  (name: string): Act =>
  (page) =>
    page.getByRole('button', { name, exact: true }).click()
const choose =
  (entry: string): Act =>
  async (page) => {
    await press('更多')(page)
    await page.getByRole('menuitem', { name: entry }).click()
  }
const escape: Act = (page) => page.keyboard.press('Escape')

/** Milliseconds that the page itself has worked so far, whatever else the machine does. */
async function worked(session: CDPSession): Promise<number> {
  const { metrics } = await session.send('Performance.getMetrics')
  return metrics.find(({ name }) => name === 'TaskDuration')!.value * 1000
}

interface Opening {
  name: string
  limit: number
  prepare?: Act
  act: Act
  /** What is there when it has opened. */
  opened: string
  close: Act
}

/** The work of opening something in the island that is open. */
async function workOf(page: Page, { prepare, act, opened, close }: Opening): Promise<number> {
  const session = await page.context().newCDPSession(page)
  await session.send('Performance.enable', { timeDomain: 'threadTicks' })
  const times: number[] = []
  // The first round also fetches the code.
  for (let round = 0; round <= ROUNDS; round++) {
    await prepare?.(page)
    const before = await worked(session)
    await act(page)
    await page.locator(opened).first().waitFor()
    times.push((await worked(session)) - before)
    await close(page)
  }
  await session.detach()
  return median(times.slice(1))
}

const openings: Opening[] = [
  {
    name: "the island's settings open",
    limit: 2,
    act: choose('群管理'),
    opened: '.overview .el-select',
    close: escape,
  },
  {
    name: "the channels' notification levels open",
    limit: 2,
    prepare: choose('推送通知设置'),
    act: press('去设置'),
    opened: 'tbody input[type=radio]',
    close: escape,
  },
  {
    name: 'a typed "#" offers channels',
    limit: 3,
    prepare: (page) => page.locator('.editor').focus(),
    act: (page) => page.keyboard.type('#'),
    opened: '.picker [role=option]',
    close: (page) => page.keyboard.press('Backspace'),
  },
]

export const figures: Figure[] = openings.map((opening) => ({
  name: `${opening.name} among ${LARGE} channels, against ${SMALL}`,
  limit: opening.limit,
  measure: () =>
    withIsland(async (page, add) => {
      await open(page, await add(SMALL))
      const yardstick = await workOf(page, opening)
      await open(page, await add(LARGE))
      return { felt: await workOf(page, opening), yardstick }
    }),
}))
