import { createApp, h, nextTick, type Component } from 'vue'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { ZuCommonInput, ZuCommonPassword, ZuCommonTextarea } from '.'

interface Field {
  validate: () => string | false
}

function mount(component: Component, props: Record<string, unknown>) {
  const root = document.createElement('div')
  const app = createApp({ render: () => h(component, { ...props, ref: 'field' }) })
  const field = app.mount(root).$refs.field as Field
  return { root, validate: () => field.validate(), unmount: () => app.unmount() }
}

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

const tenAndOne = '一二三四五六七八九十一'

test.each([
  ['two letters are one unit', ZuCommonInput, 'ab', '1/10', false],
  ['half units show', ZuCommonInput, 'abc', '1.5/10', false],
  ['the limit itself passes', ZuCommonInput, tenAndOne.slice(0, 10), '10/10', false],
  ['one more does not', ZuCommonInput, tenAndOne, '11/10', '最多10个汉字，20个字符'],
  ['a full-width mark is half a unit in one line', ZuCommonInput, '，', '0.5/10', false],
  ['and a whole one in several', ZuCommonTextarea, '，', '1/10', false],
  ['blanks are nothing', ZuCommonTextarea, '  ', '1/10', '内容不能为空，请认真填写'],
])('%s', (_, component, value, counter, message) => {
  const { root, validate } = mount(component, { value, maxCount: 10 })
  expect(root.querySelector('.count')?.textContent).toBe(counter)
  expect(validate()).toBe(message)
})

test.each<[Record<string, unknown>, string | false]>([
  [{ value: '' }, false],
  [{ value: '', canEmpty: false }, '密码不能为空'],
  [{ value: 'a b' }, '不支持中文、空格等特殊字符'],
  [{ value: '123456789' }, '不支持中文、空格等特殊字符'],
  [{ value: '', canEmpty: false, checkValidate: () => '换一个' }, '换一个'],
  [{ value: 'a b', checkValidate: () => undefined }, false],
])('a password %o gives %s', (props, message) => {
  expect(mount(ZuCommonPassword, props).validate()).toBe(message)
})

test('a warning lasts 3 s from the first failed check and ends with its field', async () => {
  const { root, validate, unmount } = mount(ZuCommonInput, { value: '' })
  const isWarning = async () => {
    await nextTick()
    return root.querySelector('.warning') !== null
  }
  validate()
  vi.advanceTimersByTime(2000)
  validate()
  expect(await isWarning()).toBe(true)
  vi.advanceTimersByTime(1000)
  expect(await isWarning()).toBe(false)

  validate()
  unmount()
  expect(vi.getTimerCount()).toBe(0)
})
