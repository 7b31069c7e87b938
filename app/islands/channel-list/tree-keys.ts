const ITEM = '[role=treeitem]'
const DOUBLE_PRESS_TIME = 500

const itemsOf = (tree: HTMLElement) => [...tree.querySelectorAll<HTMLElement>(ITEM)]

/** The row to which the tab key leads: the open channel's, else the first. */
const entrance = (tree: HTMLElement) =>
  tree.querySelector<HTMLElement>(`${ITEM}[aria-selected=true]`) ?? tree.querySelector<HTMLElement>(ITEM)

/** Lets Shift+Tab leave the tree, which would otherwise give the focus back to the row. */
function leaveBackwards(tree: HTMLElement, item: HTMLElement) {
  tree.tabIndex = -1
  item.addEventListener('blur', () => (tree.tabIndex = 0), { once: true })
}

/** Moves through a tree of groups and rows by the arrow keys; Enter clicks, and pressed twice it double-clicks. */
export function createTreeKeys() {
  let lastPress = { item: undefined as HTMLElement | undefined, time: 0 }

  function press(item: HTMLElement, { timeStamp: time }: KeyboardEvent) {
    const isSecond = lastPress.item === item && time - lastPress.time < DOUBLE_PRESS_TIME
    lastPress = { item, time }
    const row = item.querySelector<HTMLElement>('.row') ?? item
    if (isSecond) row.dispatchEvent(new MouseEvent('dblclick', { bubbles: true }))
    else row.click()
  }

  function fold(item: HTMLElement, folds: boolean) {
    if (item.getAttribute('aria-expanded') === String(folds)) item.click()
  }

  return {
    onFocus({ target, currentTarget }: FocusEvent) {
      if (target === currentTarget) entrance(currentTarget as HTMLElement)?.focus()
    },
    onKeydown(event: KeyboardEvent) {
      const item = event.target as HTMLElement
      if (!item.matches(ITEM)) return
      const tree = event.currentTarget as HTMLElement
      if (event.key === 'Tab' && event.shiftKey) leaveBackwards(tree, item)
      const items = itemsOf(tree)
      const index = items.indexOf(item)
      const moves: Record<string, () => void> = {
        ArrowDown: () => items[index + 1]?.focus(),
        ArrowUp: () => items[index - 1]?.focus(),
        Home: () => items[0]?.focus(),
        End: () => items.at(-1)?.focus(),
        ArrowLeft: () => fold(item, true),
        ArrowRight: () => fold(item, false),
        Enter: () => press(item, event),
        ' ': () => press(item, event),
      }
      const move = moves[event.key]
      if (!move || (event.repeat && event.key === 'Enter')) return
      event.preventDefault()
      move()
    },
  }
}
