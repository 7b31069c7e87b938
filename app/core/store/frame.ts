import type { App } from 'vue'
// The one place that knows the library.
// oxlint-disable-next-line no-restricted-imports
import { createStore as createVuexStore } from 'vuex'
import type { Actions, Getters, Mutations, State } from './index'

type Arguments<F> = F extends (...args: infer P) => unknown ? P : never
type Result<F> = F extends (...args: never[]) => infer R ? R : never

interface Caller {
  commit<K extends keyof Mutations>(name: K, ...payload: Arguments<Mutations[K]>): void
  dispatch<K extends keyof Actions>(name: K, ...payload: Arguments<Actions[K]>): Result<Actions[K]>
}

export interface Store extends Caller {
  readonly state: State
  readonly getters: Getters
  install(app: App): void
}

interface ActionContext<S> extends Caller {
  readonly state: S
  readonly rootState: State
  readonly getters: Getters
}

/**
 * One module: its state and its tables of mutations, actions and getters. The tables M and A say how each name is
 * called from outside; the functions here take the state, or the context, before that.
 */
export interface StoreModule<S, M, A = object, G = object> {
  state: () => S
  mutations: { [K in keyof M]: (state: S, ...payload: Arguments<M[K]>) => void }
  actions: { [K in keyof A]: (context: ActionContext<S>, ...payload: Arguments<A[K]>) => Result<A[K]> }
  getters: { [K in keyof G]: (state: S) => G[K] }
}

type AnyModule = Record<'state' | 'mutations' | 'actions' | 'getters', object>

/** Names have no name space: one that two modules give to the same kind of thing is refused. */
function refuseDoubles(modules: AnyModule[]) {
  for (const kind of ['mutations', 'actions', 'getters'] as const) {
    const names = modules.flatMap((module) => Object.keys(module[kind]))
    const double = names.find((name, index) => names.indexOf(name) !== index)
    if (double) throw new Error(`two store modules have "${double}" among their ${kind}`)
  }
}

export function createStore(modules: Record<keyof State, AnyModule>): Store {
  refuseDoubles(Object.values(modules))
  return createVuexStore({ modules }) as Store
}
