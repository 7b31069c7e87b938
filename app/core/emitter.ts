/** Delivers named events at once, in the order in which their handlers were registered. */
export class Emitter<Events extends { [K in keyof Events]: unknown[] }> {
  private readonly handlers = new Map<keyof Events, ((...args: never) => void)[]>()

  $on<K extends keyof Events>(name: K, handler: (...args: Events[K]) => void): void {
    this.handlers.set(name, [...(this.handlers.get(name) ?? []), handler])
  }

  $off<K extends keyof Events>(name: K, handler?: (...args: Events[K]) => void): void {
    const left = handler ? this.handlers.get(name)?.filter((known) => known !== handler) : undefined
    if (left?.length) this.handlers.set(name, left)
    else this.handlers.delete(name)
  }

  $once<K extends keyof Events>(name: K, handler: (...args: Events[K]) => void): void {
    const once = (...args: Events[K]) => {
      this.$off(name, once)
      handler(...args)
    }
    this.$on(name, once)
  }

  /** A handler that throws is logged; the others still hear the event. */
  $emit<K extends keyof Events>(name: K, ...args: Events[K]): void {
    for (const handler of this.handlers.get(name) ?? []) {
      try {
        ;(handler as (...args: Events[K]) => void)(...args)
      } catch (error) {
        console.error(`a listener of ${String(name)} failed`, error)
      }
    }
  }
}
