import { afterAll, beforeAll, expect, it } from 'vitest'
import { settingsForService } from '@contract/service-settings'
import { startService } from '../../dev/service'

// What the pages make, against the development service: it does the work, and its answer gets lost.

let service: Awaited<ReturnType<typeof startService>>
const door = async (name: string, order?: object) =>
  (
    await fetch(`${service.origin}/dev/${name}`, order && { method: 'POST', body: JSON.stringify(order) })
  ).json()

beforeAll(async () => {
  service = await startService({ port: 0 })
  Object.assign(window, { kivoHost: { receive() {}, serviceSettings: settingsForService(service.origin) } })
  const [owner] = (await door('accounts')) as { uid: number; token: string }[]
  localStorage.setItem('uid', String(owner!.uid))
  localStorage.setItem('token', owner!.token)
  const { UPDATE_USER_INFO_BY_TOKEN } = await import('./runtime/store')
  await UPDATE_USER_INFO_BY_TOKEN()
})
afterAll(() => service.close())

const islandId = 1001
const HOUR = 3_600_000
const later = () => Date.now() + HOUR
const NAME = '只此一份'

type Listed = { id?: number; ids?: string }
interface Made {
  /** The address of the call. */
  path: string
  /** Makes it, and gives its id. */
  make: () => Promise<number | string | undefined>
  list: () => Promise<{ list: Listed[] }>
}

const KINDS: Record<string, () => Promise<Made>> = {
  async goods() {
    const { createGoods, listGoods } = await import('./mall/api')
    const words = { name: NAME, description: '', images: 'a.png', specRoleIds: '[]', launchTime: '' } as const
    const rest = {
      price: 1,
      type: 2,
      inventory: -1,
      enableBuyMemo: 0,
      buyLimit: 0,
      refId: 0,
      payType: 1,
    } as const
    const fields = { islandId, ...words, ...rest, validityUnit: 3, validity: -1, launchType: 1 }
    return {
      path: '/island/mall/goods/create',
      make: async () => (await createGoods(fields)).id,
      list: () => listGoods({ islandId, scene: 'manage_goods', size: 100 }),
    }
  },
  async 'an order'() {
    const { buyGoods, getGoodsInfo, listGoods, listOrderFlow } = await import('./mall/api')
    const { list: goods } = await listGoods({ islandId, size: 100 })
    const { id: goodsId } = goods.find(({ payType, inventory }) => payType === 1 && inventory !== 0)!
    const { mtime } = await getGoodsInfo({ islandId, goodsId })
    const list = async () => {
      const { list: orders } = await listOrderFlow({ islandId, type: 2, deliverState: 0, size: 100 })
      return { list: orders.map(({ orderNo }) => ({ ids: orderNo })) }
    }
    return {
      path: '/island/mall/goods/buy',
      async make() {
        await buyGoods({ islandId, goodsId, mtime, memo: '' })
        return (await list()).list[0]?.ids
      },
      list,
    }
  },
  async 'a role of the client’s own'() {
    const { createRole, listIslandRoles } = await import('@/core/api')
    return {
      path: '/island/v3/islands/{islandId}/roles/create',
      make: async () => (await createRole({ islandId, title: NAME })).role.id,
      list: () => listIslandRoles({ islandId }),
    }
  },
  async 'a warning of the client’s own'() {
    const { listMemberPunishments, punishMember } = await import('@/core/api')
    const [, member] = (await door('accounts')) as { uid: number }[]
    const { uid: userId } = member!
    const list = () => listMemberPunishments({ islandId, otherUid: userId })
    return {
      path: '/island/v3/islands/{islandId}/members/{userId}/punish',
      async make() {
        await punishMember({ islandId, userId, type: 1, reason: NAME })
        return (await list()).list[0]?.id
      },
      list,
    }
  },
  async 'an activity'() {
    const { createActivity, listActivities } = await import('./activity/api')
    const fields = {
      islandId,
      topic: NAME,
      poster: '{}',
      description: NAME,
      startTime: later(),
      endTime: later() + HOUR,
      entryPrice: 0,
      registerInfoConfig: '{}',
      customInfoConfig: '[]',
      roleId: '',
      enableMaxJoinerAmount: false,
      maxJoinerAmount: '',
      registerEndTime: '',
      enableRegisterEndTime: false,
    } as const
    return {
      path: '/island/activity/create',
      make: async () => (await createActivity(fields)).activity.id,
      list: () => listActivities({ islandId, state: 1, size: 100 }),
    }
  },
  async 'a clock-in task'() {
    const { createClockInTask, listClockInTasks } = await import('./clock_sign/api')
    const words = { title: NAME, content: '', resourceJson: '[]', memberArrStr: '' }
    const fields = { islandId, ...words, type: 1, startTime: Date.now(), endTime: later() }
    return {
      path: '/islandGadget/clockin/{islandId}/create',
      make: async () => (await createClockInTask(fields)).taskId,
      list: () => listClockInTasks({ islandId, type: 1, size: 100 }),
    }
  },
  async 'a lottery'() {
    const { createLottery, listIslandLotteries } = await import('./lottery/api')
    const rewardJson = JSON.stringify([{ rank: 1, name: NAME, amount: '1' }])
    const words = { content: '', imageUrls: '[]', rewardJson }
    const rest = { type: 1, mode: 1, isPrivate: 0, needCollect: 0, isPoint: 0 } as const
    return {
      path: '/island/v4/islands/{islandId}/lotteries/create',
      // Long ids round as numbers.
      make: async () =>
        (await createLottery({ islandId, ...words, ...rest, expireTime: later() })).lottery.ids,
      list: () => listIslandLotteries({ islandId, size: 100 }),
    }
  },
  async 'a vote'() {
    const { createVote, listIslandVotes } = await import('./vote/api')
    const optionJson = JSON.stringify([1, 2].map((id) => ({ id, content: NAME })))
    const fields = { islandId, topic: NAME, mode: 1, anonymous: 0, optionJson, maxSelect: 1, joinMode: 1 }
    return {
      path: '/island/v4/islands/{islandId}/votes/create',
      make: async () => (await createVote({ ...fields, expireTime: later() })).vote.id,
      list: () => listIslandVotes({ islandId, size: 100 }),
    }
  },
  async 'a call for help'() {
    const { listDeployPost, publishHelpPost } = await import('./three_kingdoms_deploy/api')
    const { listSeason } = await import('./three_kingdoms_guide/api')
    const [season = ''] = (await listSeason()).list
    return {
      path: '/threekingdom/post/publish',
      make: async () =>
        (await publishHelpPost({ islandId, invitedUidList: '', season, content: NAME })).post.id,
      list: () => listDeployPost({ islandId, size: 100 }),
    }
  },
  async 'a design list'() {
    const { createDesignList, listUserDesignLists } = await import('./design_list/api')
    return {
      path: '/animalCrossingDesignList/create',
      make: async () => (await createDesignList({ title: NAME })).designList.id,
      list: () => listUserDesignLists({ userId: localStorage.getItem('uid')!, size: 100 }),
    }
  },
  async 'a post'() {
    const { createPost, listIslandPosts } = await import('./runtime/api')
    return {
      path: '/animalCrossing/post',
      make: async () => (await createPost({ islandId, content: NAME })).post.id,
      list: () => listIslandPosts({ islandId, size: 100 }),
    }
  },
  async 'an answer to a reply'() {
    const { addComment, createPost, listComments } = await import('./runtime/api')
    const { id: postId } = (await createPost({ islandId, content: NAME })).post
    const { id: parentCommentId } = (await addComment({ postId, content: NAME })).comment
    const { id: replyCommentId } = (
      await addComment({ postId, content: NAME, replyCommentId: parentCommentId })
    ).comment
    return {
      path: '/animalCrossing/comment',
      make: async () => (await addComment({ postId, content: NAME, replyCommentId })).comment.id,
      list: () => listComments({ postId, parentCommentId, size: 100 }),
    }
  },
  async 'a team-up, and a comment on it'() {
    const api = await import('./genshin_recruit/api')
    const team = {
      gameUid: '100000001',
      memberCount: 4,
      type: 1,
      content: NAME,
      worldLevel: 1,
      gameServer: 1,
    }
    const fields = { ...team, ysLabelArrayStr: '', expireTime: later(), force: true } as const
    await door('fault', { path: '/genshinRecruit/publish', instead: 'half' })
    const { id: recruitId } = (await api.publishGenshinRecruit(fields)).ysRecruit
    return {
      path: '/genshinRecruit/comment',
      make: async () => (await api.addGenshinRecruitComment({ recruitId, content: NAME })).comment.id,
      list: () => api.listGenshinRecruitComments({ recruitId, size: 100 }),
    }
  },
  async 'a card in a channel'() {
    const { forwardToIsland, listIslandChannels } = await import('./runtime/api')
    const { apiRequest, path } = await import('./runtime/requests')
    const { id } = (await listIslandChannels({ islandId })).list.find(({ type }) => type === 1)!
    const card = { relatedContent: NAME, relatedImageUrl: '', relatedJumpUrl: '', relatedType: 1 }
    return {
      path: '/island/forward',
      make: async () =>
        ((await forwardToIsland({ targetIslandChannelId: id, ...card })).islandChannelCmt as Listed).ids,
      list: () =>
        apiRequest.post<{ list: Listed[] }>(path`/island/v3/channels/${id}/messages`, { size: 500 }),
    }
  },
}

it.each(Object.entries(KINDS))('%s is made once, and shown, when the answer gets lost', async (_, kindOf) => {
  const { path, make, list } = await kindOf()
  const idsIn = async () => (await list()).list.map(({ ids, id }) => String(ids ?? id))
  const before = await idsIn()
  await door('fault', { path, instead: 'half' })
  const made = String(await make())
  expect((await idsIn()).filter((id) => !before.includes(id))).toEqual([made])
})
