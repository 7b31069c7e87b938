import { beforeEach, describe, expect, it, vi } from 'vitest'
import { apiClient } from '../requests/http'
import { savedSettings } from '../storage'
import * as api from '.'

const post = vi.spyOn(apiClient, 'post')
beforeEach(() => {
  localStorage.clear()
  post.mockReset().mockResolvedValue({ list: [], channel: {} })
})

/** Fields without a value are never sent, so they count as absent here. */
const sent = () => {
  const [path, fields = {}, options] = post.mock.calls.at(-1)!
  return [path, Object.fromEntries(Object.entries(fields).filter(([, value]) => value != null)), options]
}

const mentions = { mentionTargetsJson: '[]', hashtagJson: '[]' }
const SEND = '/island/v4/channels/7/messages/send'
const TOAST_LIMIT = { allowToastCode: [-15014] }

describe('calls that send something else than they are given', () => {
  it.each<[string, () => unknown, string, object, object?]>([
    [
      'a voice join names the channel of the voice service',
      () => api.requestVoiceChannelJoin({ channelId: 7, agoraChannelName: 'room', micStatus: 0 }),
      '/island/v4/channels/7/join',
      { channelName: 'room', micStatus: 0 },
    ],
    [
      'the account travels as JSON text',
      () => api.updateAccount({ nickName: 'a', sex: 1 }),
      '/account/update',
      { accountJson: '{"nickName":"a","sex":1}' },
    ],
    [
      'a private message has defaults',
      () => api.sendChatMessage({ toUid: 9, tk: 't' }),
      '/message/sendV2',
      { content: '', chatMsgType: 1, toUid: 9, resourceJson: '', tk: 't' },
      TOAST_LIMIT,
    ],
    [
      'a message with tokens needs no mention lists',
      () => api.sendChannelMessage({ channelId: 7, ver: 4, type: 1, content: 'a', tk: 't', ...mentions }),
      SEND,
      { type: 1, content: 'a', tk: 't' },
      TOAST_LIMIT,
    ],
    [
      'a message without a version brings them',
      () =>
        api.sendChannelMessage({
          channelId: 7,
          type: 1,
          resourceJson: '',
          referencedMessageId: '0',
          ...mentions,
        }),
      SEND,
      { type: 1, ...mentions },
      TOAST_LIMIT,
    ],
    [
      'a reply names the 64-bit id of its message',
      () =>
        api.sendChannelMessage({ channelId: 7, ver: 4, type: 1, referencedMessageId: '9007199254740993' }),
      SEND,
      { type: 1, referencedMessageId: '9007199254740993' },
      TOAST_LIMIT,
    ],
    [
      'an edit without a version uses the third',
      () => api.editChannelMessage({ channelId: 7, messageId: '8', content: 'b', ver: 0, ...mentions }),
      '/island/v3/channels/7/messages/8/edit',
      { content: 'b', ...mentions },
    ],
    [
      'unpinning has its own path',
      () => api.topChannelMessage({ channelId: 7, messageId: '8', pin: false }),
      '/island/v4/channels/7/messages/8/tops/cancel',
      {},
    ],
    [
      'a moved user leaves the given channel',
      () => api.moveVoiceUser({ islandId: 1, userId: 2, channelId: 3, toChannelId: 4 }),
      '/island/v4/islands/1/voice/move/users/2/channels/4/apply',
      { fromChannelId: 3 },
    ],
    [
      'an edited role is named roleId',
      () => api.editIslandRole({ islandId: 1, groupId: 7, title: 'a' }),
      '/island/v4/islands/roles/edit',
      { islandId: 1, roleId: 7, title: 'a' },
    ],
    [
      'a list of new role members becomes JSON text',
      () => api.addRoleMembers({ islandId: 1, roleId: 7, reqJson: [{ uid: 2, expireSecond: -1 }] }),
      '/island/v4/islands/roles/addMembers',
      { islandId: 1, roleId: 7, reqJson: '[{"uid":2,"expireSecond":-1}]' },
    ],
    [
      'JSON text of new role members stays as it is',
      () => api.addRoleMembers({ islandId: 1, roleId: 7, reqJson: '[]' }),
      '/island/v4/islands/roles/addMembers',
      { islandId: 1, roleId: 7, reqJson: '[]' },
    ],
    [
      'a changed channel keeps its voice limit',
      () => api.updateChannel({ islandId: 1, channelId: 7, title: 'a' }),
      '/island/v4/islands/1/channels/7/update',
      { title: 'a' },
    ],
    [
      'a binding sends its code only',
      () => {
        const answer = { code: 'c', state: '2', uid: 666 }
        return api.bindBilibili(answer)
      },
      '/account/bindBilibili',
      { code: 'c' },
    ],
  ])('%s', async (_, call, path, fields, options) => {
    await call()
    expect(sent()).toEqual([path, fields, options])
  })
})

it('hands on the invite code with which the user came to the island', async () => {
  savedSettings.setIslandInviteCode(7, '0042')
  await api.requestIslandJoin({ islandId: 7 })
  expect(sent()[1]).toEqual({ islandId: 7, inviteCode: '0042' })
  await api.requestIslandJoin({ islandId: 8 })
  expect(sent()[1]).toEqual({ islandId: 8 })
})

it('fills the gaps of channel records and keeps the rest of the reply', async () => {
  const bare = { id: 7, islandId: 1, title: 'a', type: 1 }
  const voice = {
    ...bare,
    id: 8,
    type: 2,
    voicePattern: 2,
    voiceMemberCount: 1,
    voiceMemberList: [{ uid: 2 }],
  }
  post.mockResolvedValueOnce({ list: [bare, voice], groupList: [{ id: 3, title: 'g' }] })
  const { list, groupList } = await api.getIslandChannels({ islandId: 1 })
  expect(groupList).toEqual([{ id: 3, title: 'g' }])
  expect(list).toMatchObject([{ ...bare, groupId: 0, countUnreadMessage: 0, voiceMemberList: [] }, voice])

  const refusal = { status: -15002 }
  post.mockRejectedValueOnce(refusal)
  await expect(api.getChannelDetail({ channelId: 7 })).rejects.toBe(refusal)
})
