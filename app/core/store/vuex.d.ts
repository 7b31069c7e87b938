/** The package hides its own types from this project's module resolution: here are the few that `frame.ts` uses. */
declare module 'vuex' {
  import type { App } from 'vue'

  export function createStore(options: { modules: Record<string, object> }): {
    state: unknown
    getters: unknown
    commit(name: string, payload?: unknown): void
    dispatch(name: string, payload?: unknown): Promise<unknown>
    install(app: App): void
  }
}
