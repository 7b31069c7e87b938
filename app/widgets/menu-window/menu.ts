export interface MenuItem<Key = number> {
  key: Key
  title: string
  icon?: string
  /** Drawn in the warning colour: it deletes, dismisses or signs out. */
  isDanger?: boolean
  /** Runs in place of choosing a page; unsaved edits of the shown page stay. */
  act?: () => unknown
}

export interface MenuGroup<Key = number> {
  /** Without a title a line sets the group off. */
  title?: string
  items: MenuItem<Key>[]
  /** The group can be folded by its title; it starts unfolded. */
  canFold?: boolean
}

/** What a menu window does for those who stand in it. */
export interface MenuWindowActions {
  /** Closes the window unless the shown page is to be kept. */
  close: () => unknown
  /** Runs the step unless the shown page is to be kept. */
  leave: (step: () => void) => unknown
}
