import type { Directive } from 'vue'
import { vClickoutside } from './click-outside'
import { vContextmenu } from './context-menu'
import { vDropfile } from './drop-file'
import { vInputDraft } from './input-draft'
import { vInputNumber } from './input-number'
import { vLoadscroll } from './load-scroll'
import { vNickColor } from './nick-color'
import { vTips } from './tips'
import { vUserinfo } from './user-info'
import { vDomVideoPlay } from './video-play'

export { default as GlobalTips } from './GlobalTips.vue'
export { bindContextMenu } from './context-menu'
export { restoreInputDraft, saveInputDraft } from './input-draft'

const table = {
  tips: vTips,
  contextmenu: vContextmenu,
  userinfo: vUserinfo,
  dropfile: vDropfile,
  loadscroll: vLoadscroll,
  inputDraft: vInputDraft,
  domVideoPlay: vDomVideoPlay,
  inputNumber: vInputNumber,
  clickoutside: vClickoutside,
  nickColor: vNickColor,
}

/** The directives that every template may use, by the names under which the bootstrap registers them. */
export const directives: Record<string, Directive> = table

declare module 'vue' {
  interface GlobalDirectives {
    vTips: typeof vTips
    vContextmenu: typeof vContextmenu
    vUserinfo: typeof vUserinfo
    vDropfile: typeof vDropfile
    vLoadscroll: typeof vLoadscroll
    vInputDraft: typeof vInputDraft
    vDomVideoPlay: typeof vDomVideoPlay
    vInputNumber: typeof vInputNumber
    vClickoutside: typeof vClickoutside
    vNickColor: typeof vNickColor
  }
}
