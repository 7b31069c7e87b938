import { expect, it } from 'vitest'
import { withNames } from './log-text'

it('names people and roles as text, in their colours', () => {
  const markup = withNames({
    userId: 1,
    nickName: '老K',
    avatarUrl: '',
    createTime: 0,
    content: '将<@!12>设为<@&3>，又<@!13>',
    targetUserInfo: { nickName: '<b>木木</b>', color: '#ff0000' },
    roleInfo: { title: '攻略组', color: '#333333' },
  })
  const person = (uid: number) =>
    ` <strong data-color="#ff0000" data-uid="${uid}">&lt;b&gt;木木&lt;/b&gt;</strong> `
  expect(markup).toBe(`将${person(12)}设为 <span>攻略组</span> ，又${person(13)}`)
})
