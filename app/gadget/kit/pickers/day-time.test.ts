import { createApp, h } from 'vue'
import { afterEach, expect, test, vi } from 'vitest'
import { toast } from '../../runtime/feedback'
import DayTimePicker, { type DayTimeOptions } from './DayTimePicker.vue'

interface Wheels {
  columns: { label: string }[][]
  modelValue: number[]
  'onUpdate:modelValue': (chosen: number[]) => void
  onConfirm: () => void
}
let wheels: Wheels
vi.mock('../components/KiPicker.vue', () => ({
  default: (_: object, { attrs }: { attrs: Wheels }) => void (wheels = attrs),
}))
vi.mock('../../runtime/feedback', () => ({ toast: vi.fn() }))
afterEach(() => vi.useRealTimers())

/** Turns the wheels of a picker that opens at `now`, and gives what it starts with and what comes of it. */
function pick(now: string, options: DayTimeOptions, chosen?: number[]) {
  vi.useFakeTimers({ now: new Date(now) })
  vi.mocked(toast).mockClear()
  let answer: string | undefined
  const onConfirm = (time: number) => (answer = new Date(time).toLocaleString('sv'))
  createApp({ render: () => h(DayTimePicker, { ...options, onConfirm }) }).mount(
    document.createElement('div'),
  )
  const [days, hours, minutes] = wheels.columns.map((column, at) => column[wheels.modelValue[at]!]!.label)
  if (chosen) wheels['onUpdate:modelValue'](chosen)
  wheels.onConfirm()
  return [`${days} ${hours} ${minutes}`, answer ?? vi.mocked(toast).mock.lastCall?.[0]]
}

const LEAD = { lead: 5, refusal: '时间不能小于5分钟' }

test.each<[string, string, DayTimeOptions, number[] | undefined, string, string]>([
  [
    'opens at the earliest minute',
    '2024-05-03T10:30:59',
    {},
    undefined,
    '5月03日 10时 31分',
    '2024-05-03 10:31:00',
  ],
  ['takes nothing earlier', '2024-05-03T10:30:59', LEAD, [0, 10, 34], '5月03日 10时 35分', LEAD.refusal],
  [
    'takes any minute of another day',
    '2024-05-03T10:30',
    LEAD,
    [1, 0, 0],
    '5月03日 10时 35分',
    '2024-05-04 00:00:00',
  ],
  [
    'stays with today before midnight',
    '2024-05-03T23:59:30',
    {},
    undefined,
    '5月03日 0时 0分',
    '不能低于当前时间',
  ],
  [
    'goes on into the next year',
    '2024-12-31T23:00',
    {},
    [1, 0, 5],
    '12月31日 23时 1分',
    '2025-01-01 00:05:00',
  ],
  [
    'starts with the given time',
    '2024-05-03T10:30',
    { dayLen: 7, defaultValue: new Date('2024-05-09T08:00') },
    undefined,
    '5月09日 8时 0分',
    '2024-05-09 08:00:00',
  ],
  [
    'takes a day that it does not offer for today',
    '2024-05-03T10:30',
    { dayLen: 7, defaultValue: new Date('2024-05-10T12:00') },
    undefined,
    '5月03日 12时 0分',
    '2024-05-03 12:00:00',
  ],
])('%s', (_, now, options, chosen, start, answer) =>
  expect(pick(now, options, chosen)).toEqual([start, answer]),
)
