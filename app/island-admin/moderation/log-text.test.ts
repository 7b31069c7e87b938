import { expect, it } from 'vitest'
import { formatItemContent } from './log-text'

const ENTRY = { userId: 1, nickName: '老K', avatarUrl: '', createTime: 0 }

it('names people and roles as text, and lets no script of the line through', () => {
  const markup = formatItemContent({
    ...ENTRY,
    content: '将<@!12>设为<@&3><img src=x onerror="alert(1)"><script>alert(2)</script>，又<@!13>',
    targetUserInfo: { nickName: '<b>木木</b>', color: '#ff0000' },
    roleInfo: { title: '攻略组', color: '#333333' },
  })
  const line = document.createElement('p')
  line.innerHTML = markup
  expect(line.textContent).toBe('将 <b>木木</b> 设为 攻略组 ，又 <b>木木</b> ')
  expect([...line.querySelectorAll('[data-uid]')].map(({ outerHTML }) => outerHTML)).toEqual([
    '<strong data-color="#ff0000" data-uid="12">&lt;b&gt;木木&lt;/b&gt;</strong>',
    '<strong data-color="#ff0000" data-uid="13">&lt;b&gt;木木&lt;/b&gt;</strong>',
  ])
  expect(line.querySelector('span')?.hasAttribute('data-color')).toBe(false)
  expect(line.querySelector('script, [onerror]')).toBeNull()
})
