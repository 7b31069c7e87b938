import { nextTick, reactive } from 'vue'
import { expect, it } from 'vitest'
import { useDraft } from './draft'
import { user } from './store'

const newForm = () => reactive({ topic: '', options: [{ content: '' }], expireTime: 0 })
type Form = ReturnType<typeof newForm>

/** What somebody finds who opens a form: the page begins anew each time. */
function open(uid: number, islandId: number) {
  user.user.uid = uid
  const draft = useDraft<Form>('expireTime')
  const form = newForm()
  draft.resume(form, islandId)
  return { form, draft }
}

it('a form waits for its author with all but its times, until the service has it', async () => {
  const { form } = open(1, 7)
  Object.assign(form, { topic: '去留', expireTime: 5 })
  form.options.push({ content: '走' })
  await nextTick()

  expect([open(2, 7).form, open(1, 8).form]).toEqual([newForm(), newForm()])
  const { form: left, draft } = open(1, 7)
  expect(left).toEqual({ topic: '去留', options: [{ content: '' }, { content: '走' }], expireTime: 0 })
  left.options[1]!.content = '留'
  await nextTick()
  expect(open(1, 7).form.options[1]).toEqual({ content: '留' })

  draft.drop(7)
  expect(open(1, 7).form).toEqual(newForm())
})
