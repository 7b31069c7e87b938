import type { Figure } from '../../dev/run/bench'
import { openKivo } from '../harness/kivo'

const ROUNDS = 7

interface Services {
  $bus: { $emit: (event: string, menu: number) => void }
  $utils: { showModal: (question: object) => void }
}
type Root = { __vue_app__: { config: { globalProperties: Services } } }

export const figures: Figure[] = [
  {
    name: 'opening the slowest page of the settings, against an empty popup',
    limit: 1.7,
    async measure() {
      const kivo = await openKivo()
      try {
        const { page } = await kivo.open('阿狸不熬夜')
        await page.getByText('发现更多超级群').waitFor()
        return await page.evaluate(async (rounds) => {
          const { $bus, $utils } = (document.querySelector('#root') as unknown as Root).__vue_app__.config
            .globalProperties
          const painted = () => new Promise((done) => requestAnimationFrame(() => setTimeout(done)))
          async function timed(act: () => void, isThere: () => unknown) {
            const start = performance.now()
            act()
            do await painted()
            while (!isThere())
            return performance.now() - start
          }
          const find = (selector: string) => document.querySelector<HTMLElement>(selector)

          const popups: number[] = []
          for (let round = 0; round <= rounds; round++) {
            popups.push(
              await timed(
                () => $utils.showModal({ title: '', content: '' }),
                () => find('.zu-dialog'),
              ),
            )
            find('.zu-dialog .close')!.click()
            await painted()
          }

          // The debug page, which the menu doesn't have.
          $bus.$emit('SWITCH_POPUPSET', 999)
          while (!find('.menu-window .popup-page .body > *')) await painted()
          const entries = [
            ...document.querySelectorAll<HTMLElement>('.menu-window section .entry:not(.danger)'),
          ]
          const pages = entries.slice(1).map((entry) => ({ entry, times: [] as number[] }))
          for (let round = 0; round <= rounds; round++) {
            for (const { entry, times } of pages) {
              // What stood there before goes first.
              const before = find('.menu-window .page > *')
              const isThere = () => {
                const shown = find('.menu-window .page > *')
                return shown !== before && (shown?.querySelector('.body > *') ?? shown?.matches('.bare'))
              }
              times.push(await timed(() => entry.click(), isThere))
            }
          }
          // The first opening also fetches the code, which the machine's disk decides.
          const usual = (times: number[]) => times.slice(1).sort((one, other) => one - other)[rounds >> 1]!
          const felt = pages.map(({ entry, times }) => ({ name: entry.innerText, time: usual(times) }))
          return { felt: Math.max(...felt.map(({ time }) => time)), yardstick: usual(popups) }
        }, ROUNDS)
      } finally {
        await kivo.close()
      }
    },
  },
]
