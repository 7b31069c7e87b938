import type { Page } from 'playwright-core'

/** Opens a gadget page such as `currency.html#/` in the client's frame, as a click on its entry does. */
export const openGadget = (page: Page, address: string): Promise<void> =>
  page.evaluate((address) => {
    const root = document.querySelector('#root') as unknown as {
      __vue_app__: {
        config: { globalProperties: { $bus: { $emit: (name: string, frame: object) => void } } }
      }
    }
    const url = `${location.origin}/gadget/${address}`
    root.__vue_app__.config.globalProperties.$bus.$emit('EVENTBUS_OPEN_GADGET_FRAME', { url })
  }, address)
