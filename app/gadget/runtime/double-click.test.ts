import { expect, it } from 'vitest'
import { dropSecondHalves, noteChange } from './double-click'

dropSecondHalves()

const vote = '<button><b>投票</b></button>'
it.each([
  ['goes to a button that stays', () => {}, 2],
  ['goes to one that has other words by then', (button: Element) => (button.innerHTML = '<i>1</i>'), 2],
  ['is not for the button that has come in its place', () => (document.body.innerHTML = vote), 1],
  ['is not for what has opened over it', noteChange, 1],
])('the second half of a double click %s', (_, answer, clicks) => {
  document.body.innerHTML = vote
  let heard = 0
  document.body.onclick = () => {
    if (++heard === 1) answer(document.querySelector('button')!)
  }
  for (const detail of [1, 2])
    document.querySelector('button > *')!.dispatchEvent(new MouseEvent('click', { detail, bubbles: true }))
  expect(heard).toBe(clicks)
})
