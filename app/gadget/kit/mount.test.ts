import { expect, test } from 'vitest'
import { defineComponent, h } from 'vue'
import { mount } from './mount'

const settled = () => new Promise((done) => setTimeout(done))

test('a double click shows a dialog once, and both presses can take it away', async () => {
  const dialog = defineComponent({
    props: { title: String },
    setup: (props) => () => h('dialog', props.title),
  })
  const open = (title: string) => mount(async () => ({ default: dialog }), { title })
  const shown = () => [...document.querySelectorAll('dialog')].map(({ textContent }) => textContent)
  const close = open('增发')
  open('增发')
  const closeOther = open('销毁')
  await settled()
  expect(shown()).toEqual(['增发', '销毁'])
  close()
  closeOther()
  await settled()
  expect([shown(), document.body.childElementCount]).toEqual([[], 0])
})
