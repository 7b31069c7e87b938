import { reactive } from 'vue'
import { SOUND_EFFECT_TYPE, WEB_IMAGE_BASE } from '../constants'
import {
  closePopup,
  openers,
  TOAST_OFFSET,
  type ModalOptions,
  type ModalOutcome,
  type ToastOptions,
} from '../popups/openers'
import { ApiError } from '../requests/http'
import { markRefused, type FieldPlace } from '../requests/refusal'
import { getPlayAnimateAudioByStorage, playAnimateAudio } from './sounds'

export * from './sounds'

const LOADING_LIMIT = 10_000
const START_PAGE_TIME = 3000
const FADE_TIME = 500
const NOTIFICATION_TIME = 5000

/** Shows a short message below the title bar. */
export function toast(message: string | ToastOptions): void {
  const options = typeof message === 'string' ? { message } : message
  void openers.toast({ ...options, offset: TOAST_OFFSET })
}

/** Tells why a text can't be taken, and takes the user to its field. */
export function showRefused(place: FieldPlace, message: string): void {
  toast(message)
  markRefused(place)
}

export const hideLoading = () => closePopup('loadingMark')

/** Shows the one loading mark. After 10 s whatever mark is showing then goes. Gives the function that hides it. */
export function showLoading(text = '加载中'): () => void {
  void openers.loadingMark({ text })
  setTimeout(hideLoading, LOADING_LIMIT)
  return hideLoading
}

let fadeStartPage = () => {}

/** Fades the start page out. */
export const hideStartPage = () => fadeStartPage()

/** Covers the window until it is online, 3 s at least. Gives the function that hides the page. */
export function showStartPage(text = '传送中...'): () => void {
  const look = reactive({ hide: false })
  const page = openers.startPage({ text, look })
  fadeStartPage = () => {
    look.hide = true
    setTimeout(() => page.close?.(), FADE_TIME)
  }
  setTimeout(() => {
    if (navigator.onLine) hideStartPage()
  }, START_PAGE_TIME)
  return hideStartPage
}

/** Covers the window until the network is back. */
export function waitOnLine(): void {
  const hide = showStartPage('网络已断开')
  window.addEventListener('online', hide, { once: true })
}

/** Asks the user, or tells something; resolves with the button that closed the modal, if one did. */
export async function showModal({
  success,
  ...options
}: ModalOptions & { success?: ((outcome: ModalOutcome) => void) | null } = {}): Promise<ModalOutcome> {
  const outcome = await openers.modal({ confirmText: '确定', cancelText: '取消', ...options })
  if (outcome.confirm || outcome.cancel) success?.(outcome)
  return outcome
}

/**
 * Asks before something is lost: the button that does it is red, and Enter alone doesn't press it. Tells whether the
 * user wants it.
 */
export const askDangerous = async (question: ModalOptions): Promise<boolean> =>
  Boolean((await showModal({ ...question, confirmClass: 'danger' })).confirm)

/** Asks before a dialog closes over what was written in it; tells whether that may go. */
export const askToDiscard = () =>
  askDangerous({
    title: '确认退出',
    content: '填写的内容尚未提交，退出后将会丢失。',
    confirmText: '退出',
    cancelText: '我再想想',
  })

/**
 * Asks before a save replaces one of these long texts that somebody else has changed as well. Whoever declines keeps
 * what was typed: this rejects, with nothing more to tell.
 */
export async function askToReplace<T extends object>(
  texts: (keyof T)[],
  { before, edited, now }: Record<'before' | 'edited' | 'now', Partial<T>>,
): Promise<void> {
  if (!texts.some((name) => new Set([before[name], edited[name], now[name]]).size === 3)) return
  const { confirm } = await showModal({ title: '提示', content: '内容已被其他管理员修改，仍要保存吗？' })
  if (!confirm) throw new ApiError({ err: new Error('declined'), isTold: true })
}

/** Explains the thanks value of the Animal Crossing community. */
export const thankAlert = () =>
  showModal({
    content:
      '感谢值是《动物森友会》社区里的一份心意：通过集市排队完成拜访后，免费或低价开放岛屿的岛主，' +
      '和遵守秩序的访客，可以互相送出感谢值。把感谢传递下去，会有更多人愿意开放自己的岛屿，大家的拜访也会更顺利。',
  })

interface Notice {
  title?: string
  content?: string
  icon?: string
  clickCallBack?: () => void
}

async function mayNotify(): Promise<void> {
  if (!('Notification' in window)) {
    const text = '浏览器不支持桌面消息通知'
    toast(text)
    throw new Error(text)
  }
  if (Notification.permission === 'denied') throw new Error('用户设置了不同意使用通知')
  if (Notification.permission === 'granted') return
  if ((await Notification.requestPermission()) !== 'granted') throw new Error('用户拒绝开启通知')
}

/** Shows a desktop notification, with the sound of a new message if the user wants it, for 5 s. */
export async function notifyMsg({ title = '', content = '', icon, clickCallBack }: Notice) {
  await mayNotify()
  const notification = new Notification(title, {
    dir: 'auto',
    lang: 'zh-CN',
    // A tag of its own keeps a notification from replacing the last one.
    tag: `zu${Math.random()}`,
    icon: icon ?? `${WEB_IMAGE_BASE}1.0/logox152.png`,
    body: content,
    silent: true,
  })
  notification.onclick = () => clickCallBack?.()
  notification.onshow = () => {
    if (getPlayAnimateAudioByStorage(SOUND_EFFECT_TYPE.NEW_MSG)) playAnimateAudio('new_msg')
    setTimeout(() => notification.close(), NOTIFICATION_TIME)
  }
  return notification
}
