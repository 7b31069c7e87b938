/** What notifies the user. The service sends the levels as numbers or as text. */
export const LEVELS = [
  { value: -1, label: '跟随群的通知', short: '', column: '跟随群' },
  { value: 1, label: '所有消息都通知', short: '所有', column: '全部' },
  { value: 2, label: '仅被@时通知', short: '仅@', column: '仅@' },
  { value: 0, label: '永不通知', short: '永不', column: '永不' },
]

/** An island has nothing to follow. */
export const ISLAND_LEVELS = LEVELS.slice(1)

export const toLevel = (value: number | string | undefined, missing = 1) =>
  Number.isNaN(Number.parseInt(String(value), 10)) ? missing : Number.parseInt(String(value), 10)
