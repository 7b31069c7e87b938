/** Generals and tactics: players tick which they own, and others build teams from those. */
import {
  listGeneral,
  listTactics,
  listUserGeneral,
  listUserTactics,
  saveGeneralChange,
  saveTacticsChange,
  type Asker,
  type General,
  type Tactic,
} from '../api'
import { openGeneralInfo, openTacticInfo } from '../info/open'

export interface Kind<T> {
  /** What there is, with what somebody owns: the user, or who has asked for help. */
  load: (asker?: Asker) => Promise<{ list: T[]; groups: string[] }>
  save: (ids: number[]) => Promise<unknown>
  /** The filter that leaves all groups. */
  all: string
  /** They have four stars or five. */
  hasStars: boolean
  groupOf: (item: T) => string
  openInfo: (id: number) => void
}

export const GENERALS: Kind<General> = {
  async load(asker) {
    const { list, campList } = await (asker ? listUserGeneral(asker) : listGeneral())
    return { list, groups: campList }
  },
  save: saveGeneralChange,
  all: '全部阵营',
  hasStars: true,
  groupOf: ({ camp }) => camp,
  openInfo: openGeneralInfo,
}

export const TACTICS: Kind<Tactic> = {
  async load(asker) {
    const { list, tacticsTypeList } = await (asker ? listUserTactics(asker) : listTactics())
    return { list, groups: tacticsTypeList }
  },
  save: saveTacticsChange,
  all: '全部类型',
  hasStars: false,
  groupOf: ({ type }) => type,
  openInfo: openTacticInfo,
}

/** Ids in an address. */
export const idsIn = (text = ''): number[] => text.split(',').filter(Boolean).map(Number)
