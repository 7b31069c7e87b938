import { expect, test } from 'vitest'
import { effectScope } from 'vue'
import { useComposing } from './input'

test('nobody waits for what was composed in a field that has gone', async () => {
  const scope = effectScope()
  const composing = scope.run(useComposing)!
  composing.begin({ target: new EventTarget() } as unknown as Event)
  scope.stop()
  await expect(composing.end()).resolves.toBeUndefined()
})
