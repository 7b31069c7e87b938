import { shallowRef } from 'vue'
import { expect, test } from 'vitest'
import { useEdits } from './edits'

test('edits lie over the record, which others change in its other fields', () => {
  const island = shallowRef({ title: '灯塔', description: '旧', open: 1 })
  const { edited, changes, hasChange, accept, reset } = useEdits(() => island.value)

  edited.description = '新'
  island.value = { ...island.value, title: '大灯塔' }
  expect({ ...edited }).toEqual({ title: '大灯塔', description: '新', open: 1 })
  expect(changes.value).toEqual({ description: '新' })

  // The service may still look through the new text, and then the record shows the old one for a while.
  const sent = changes.value
  edited.title = '塔'
  accept(sent)
  expect([edited.description, changes.value]).toEqual(['新', { title: '塔' }])
  island.value = { ...island.value, description: '别人的' }
  expect(edited.description).toBe('别人的')
  // Another manager puts back what was there before.
  island.value = { ...island.value, description: '旧' }
  expect(edited.description).toBe('旧')

  edited.title = '大灯塔'
  expect(hasChange.value).toBe(false)
  island.value = { ...island.value, title: '小灯塔' }
  expect([edited.title, hasChange.value]).toEqual(['小灯塔', false])
  edited.open = 0
  reset()
  expect([edited.open, hasChange.value]).toEqual([1, false])
})
