/** Gadget pages use this too, so nothing here may need the client's store. */

/** A double click takes no longer; a later click wants the popup once more. */
const SAME_PRESS = 500

interface Shown {
  component: unknown
  /** The plain values of its props: what has another title or id is another popup. */
  values: string
  at: number
  close: () => void
  followers: (() => void)[]
}
const shown = new Set<Shown>()

const plainValues = (props: object) =>
  JSON.stringify(Object.entries(props).filter(([, value]) => Object(value) !== value))

/** Keeps a double click from opening a popup twice, one on the other. Called when the popup is asked for. */
export function askForPopup(props: object, close: () => void) {
  const askedAt = performance.now()
  const values = plainValues(props)
  let own: Shown | undefined
  return {
    /**
     * Called before the popup shows. When the same press has shown it already, this gives how to close that one, and
     * `follow` runs as soon as it has gone.
     */
    findFirst(component: unknown, follow: () => void): (() => void) | undefined {
      for (const first of shown) {
        if (first.component !== component || first.values !== values || askedAt > first.at + SAME_PRESS)
          continue
        first.followers.push(follow)
        return first.close
      }
      own = { component, values, at: performance.now(), close, followers: [] }
      shown.add(own)
      return undefined
    },
    /** Called when the popup has gone. */
    end() {
      if (own && shown.delete(own)) own.followers.forEach((leave) => leave())
    },
  }
}
