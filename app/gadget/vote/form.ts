import dayjs from 'dayjs'
import type { Complaint } from '../runtime/feedback'
import type { NewVote } from './api'
import { ANONYMOUS_TYPE, JOIN_MODE, SHOW_MODE_TYPE } from './api'

export const MOST_OPTIONS = 100
/** How soon a vote may end, in minutes. */
export const LEAD = 5

export interface OptionDraft {
  /** Stays while options before it go. */
  key: number
  content: string
  /** An address, or a path that only the phone knows. */
  image: string
}

/** A form that was kept over a new start of the page has older keys. */
let lastKey = Date.now()
export const newOption = (): OptionDraft => ({ key: ++lastKey, content: '', image: '' })

/** A vote before anything is typed. It ends a day later. */
export const newForm = () => ({
  topic: '',
  mode: SHOW_MODE_TYPE.TEXT as number,
  options: [newOption(), newOption()],
  maxSelect: 1,
  groups: { open: false, visible: false, values: [] as number[] },
  /** 0 when members of every level may vote. */
  lowestLevel: 0,
  anonymous: ANONYMOUS_TYPE.YES as number,
  expireTime: dayjs().startOf('minute').add(1, 'day').add(LEAD, 'minute').valueOf(),
})
export type VoteForm = ReturnType<typeof newForm>

/** Who may vote; at most one limit is on. */
function joinModeOf({ groups, lowestLevel }: VoteForm): number {
  if (groups.open) return JOIN_MODE.IDGROUP
  return lowestLevel ? JOIN_MODE.MIN_LEVEL : JOIN_MODE.NORMAL
}

/** What is wrong with a vote, as its author reads it. */
export function complaintOf({
  topic,
  mode,
  options,
  maxSelect,
  expireTime,
}: VoteForm): Complaint | undefined {
  const empty = options.findIndex(({ content }) => !content)
  if (empty >= 0) return { message: '投票选项不能为空', field: `option${empty}` }
  if (options.length < maxSelect) return { message: '最多可选不能超过投票选项总数', field: 'maxSelect' }
  if (!topic) return { message: '投票主题不能为空', field: 'topic' }
  if (!expireTime) return { message: '请设置结束时间', field: 'expireTime' }
  if (expireTime < Date.now()) return { message: '结束时间必须大于当前时间', field: 'expireTime' }
  const bare = mode === SHOW_MODE_TYPE.IMAGE_TEXT ? options.findIndex(({ image }) => !image) : -1
  return bare >= 0 ? { message: '选项图片不能为空', field: `image${bare}` } : undefined
}

/** The form as the service takes it; `images` are the stored pictures, in the order of the options. */
export function requestOf(form: VoteForm, islandId: string, images: string[]): NewVote {
  const { topic, mode, options, maxSelect, groups, lowestLevel, anonymous, expireTime } = form
  const joinMode = joinModeOf(form)
  const hasImages = mode === SHOW_MODE_TYPE.IMAGE_TEXT
  return {
    islandId,
    topic,
    mode,
    maxSelect,
    anonymous,
    expireTime,
    joinMode,
    optionJson: JSON.stringify(
      options.map(({ content }, place) => ({
        id: place + 1,
        content,
        ...(hasImages && { image: images[place] }),
      })),
    ),
    ...(joinMode === JOIN_MODE.IDGROUP && {
      roleIdStr: groups.values.join(),
      joinerVisible: groups.visible && groups.values.length > 0 ? 1 : 0,
    }),
    ...(joinMode === JOIN_MODE.MIN_LEVEL && { lowestLevel }),
  }
}
