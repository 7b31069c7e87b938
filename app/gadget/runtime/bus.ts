import { onScopeDispose } from 'vue'
import type { RouteLocationRaw } from 'vue-router'
import { Emitter } from '@/core/emitter'

/** What the views of one page tell each other. A page adds its own with `declare module '../runtime/bus'`. */
export interface PageEvents {
  /** The host has signed the user in. */
  EVENTBUS_LOGIN: []
  /** The user's record is loaded. */
  LOGIN_SUCCESS: []
  EVENTBUS_LOADING: [isLoading: boolean]
  /** A request got no answer; nobody has told the user. */
  SERVICE_UNREACHABLE: []
  ROUTER_PUSH_EVENT: [route: RouteLocationRaw]
  /** The phone app is back in front. */
  APP_BACKED_EVENT: []
  /** An entry was made or changed: lists begin again at their first page. */
  REFRESH_LIST: []
}

export const bus = new Emitter<PageEvents>()

/** Hears an event for as long as the calling component lives. */
export function useBus<K extends keyof PageEvents>(name: K, handler: (...args: PageEvents[K]) => void): void {
  bus.$on(name, handler)
  onScopeDispose(() => bus.$off(name, handler))
}
