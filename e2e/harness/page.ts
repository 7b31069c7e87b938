import type { Page } from 'playwright-core'

interface Globals {
  $bus: { $emit: (name: string, value: unknown) => void }
  $store: { dispatch: (name: string) => void }
}
type Root = { __vue_app__: { config: { globalProperties: Globals } } }

/** Tells the client's page of something, as its own views do. */
export const emit = (page: Page, name: string, value: unknown) =>
  page.evaluate(
    ([name, value]) => {
      const root = document.querySelector('#root') as unknown as Root
      root.__vue_app__.config.globalProperties.$bus.$emit(name as string, value)
    },
    [name, value],
  )

/** Signs out as the settings do, and as a session ends that has run out. */
export const signOut = (page: Page) =>
  page.evaluate(() => {
    const root = document.querySelector('#root') as unknown as Root
    root.__vue_app__.config.globalProperties.$store.dispatch('LOGOUT')
  })
