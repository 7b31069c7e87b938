import axe from 'axe-core'
import type { Frame } from 'playwright-core'

/** Runs in the page. */
async function check(): Promise<string[]> {
  // Colours that are on their way arrive first.
  for (const animation of document.getAnimations())
    if (animation.effect?.getComputedTiming().endTime !== Infinity) animation.finish()
  const { run } = (window as unknown as { axe: typeof axe }).axe
  const { violations } = await run(document, {
    elementRef: true,
    iframes: false,
    resultTypes: ['violations'],
    rules: { 'label-content-name-mismatch': { enabled: true } },
  })
  // The people in a voice channel stand within its row, but don't belong to its name.
  const isVoiceRow = (element?: HTMLElement) => element?.matches('[role=treeitem]:has([role=group])')
  return violations
    .filter(({ impact }) => impact === 'critical' || impact === 'serious')
    .flatMap(({ id, nodes }) =>
      nodes
        .filter(({ element }) => id !== 'label-content-name-mismatch' || !isVoiceRow(element))
        .map(({ target, failureSummary }) => `${id}: ${target.join(' ')}\n${failureSummary}`),
    )
}

/** What keeps people who listen, or who see little, from using these pages. */
export async function barriers(...frames: (Frame | null)[]): Promise<string[]> {
  const found = []
  for (const frame of frames.filter((one) => one !== null)) {
    await frame.evaluate(axe.source)
    found.push(...(await frame.evaluate(check)))
  }
  return found
}

/** Prints them beside the name of a picture. */
export async function tellBarriers(picture: string, ...frames: (Frame | null)[]): Promise<void> {
  for (const barrier of await barriers(...frames)) console.log(`${picture}: ${barrier}`)
}
