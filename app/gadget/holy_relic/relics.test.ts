import { expect, test } from 'vitest'
import { computedRecommend, holyRelicNames, holyRelicPositions } from './relics'

test.each([
  ['行者之心', '空之杯', '风元素伤害加成', 2, '琴 温迪 砂糖'],
  ['教官', '时之沙', '元素精通', 1, '迪卢克 班尼特 重云 行秋'],
  ['翠绿之影', '时之沙', '元素充能效率', 2, '温迪 砂糖'],
  ['战狂', '空之杯', '水元素伤害加成', 1, '莫娜 行秋 七七 芭芭拉'],
])('%s as %s with %s', (set, position, attribute, type, names) => {
  const { role } = holyRelicNames.find(({ name }) => name === set)!
  const chosen = holyRelicPositions.find(({ name }) => name === position)!
  const main = chosen.attribute.find(({ name }) => name === attribute)!
  expect(computedRecommend(main.role, role)).toEqual({ type, list: names.split(' ') })
})
