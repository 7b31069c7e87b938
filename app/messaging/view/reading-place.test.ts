import { expect, test, vi } from 'vitest'
import { ref } from 'vue'
import { createReadingPlace } from './reading-place'

test('where the browser keeps nothing in place, the list moves with the row that is read', () => {
  vi.stubGlobal('CSS', { supports: () => false })
  const list = document.createElement('div')
  const content = list.appendChild(document.createElement('div'))
  document.body.append(list)
  /** Rows lie below each other, each as high as it says. */
  const row = (height: number, className = '') => {
    const element = Object.assign(document.createElement('p'), { className })
    element.dataset.height = String(height)
    element.getBoundingClientRect = () => {
      const before = [...content.children].slice(0, [...content.children].indexOf(element))
      const top = before.reduce((sum, one) => sum + Number((one as HTMLElement).dataset.height), 0)
      return new DOMRect(0, top - list.scrollTop, 100, Number(element.dataset.height))
    }
    return element
  }
  content.getBoundingClientRect = () => new DOMRect(0, -list.scrollTop, 100, 1000)
  const read = row(80)
  content.append(row(40, 'edge'), read, row(80))
  const place = createReadingPlace(ref(list), ref(content))

  list.scrollTop = 10
  place.note()
  read.before(row(300))
  place.keep()
  expect(list.scrollTop).toBe(310)
  place.note()
  content.firstElementChild!.remove()
  place.keep()
  expect(list.scrollTop).toBe(270)

  list.scrollTop = 0
  place.note()
  content.prepend(row(50))
  place.keep()
  expect(list.scrollTop).toBe(0)
})
