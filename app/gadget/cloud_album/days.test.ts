import { expect, it } from 'vitest'
import { dayName, groupByDay, weekday } from './days'

it.each([
  ['2025-01-01', '今天 星期三'],
  ['2024-12-31', '昨天 星期二'],
  ['2024-12-29', '2024-12-29 星期日'],
  ['2025-03-02', '03-02 星期日'],
])('calls %s on New Year "%s"', (key, heading) =>
  expect(`${dayName(key, new Date('2025-01-01T08:00').getTime())} ${weekday(key)}`).toBe(heading),
)

it('puts a later picture of a day with the earlier ones', () => {
  const at = (id: number, time: string) => ({ id, type: 1, createTime: new Date(time).getTime() })
  const medias = [at(1, '2024-05-02T00:00'), at(2, '2024-05-01T23:59'), at(3, '2024-05-02T12:00')]
  expect(groupByDay(medias).map(({ key, list }) => [key, list.map(({ id }) => id)])).toEqual([
    ['2024-05-02', [1, 3]],
    ['2024-05-01', [2]],
  ])
})
