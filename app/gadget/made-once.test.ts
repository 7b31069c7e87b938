import { afterAll, beforeEach, expect, it, vi } from 'vitest'
import { settingsForService } from '@contract/service-settings'
import { startService } from '../../dev/service'
import { createCaller } from '../../dev/service/caller'

// What the pages and the client make, against the development service, whose answers get lost.

const service = await startService({ port: 0 })
const door = async (name: string, order?: object) =>
  (
    await fetch(`${service.origin}/dev/${name}`, order && { method: 'POST', body: JSON.stringify(order) })
  ).json()

let account: { uid: number; token: string }
beforeEach(async () => {
  await door('reset', {})
  Object.assign(window, { kivoHost: { receive() {}, serviceSettings: settingsForService(service.origin) } })
  ;[account] = await door('accounts')
  localStorage.setItem('uid', String(account.uid))
  localStorage.setItem('token', account.token)
  const { UPDATE_USER_INFO_BY_TOKEN } = await import('./runtime/store')
  await UPDATE_USER_INFO_BY_TOKEN()
})
afterAll(() => service.close())

const islandId = 1001
const HOUR = 3_600_000
const later = () => Date.now() + HOUR
const NAME = '只此一份'
const OTHER = '另外一份'

type Listed = { id?: number; ids?: string }
interface Made {
  /** The address of the call. */
  path: string
  /** Makes it, and gives its id. */
  make: () => Promise<number | string | undefined>
  list: () => Promise<{ list: Listed[] }>
  /** What the same user makes elsewhere meanwhile: the address with its ids, and the fields. */
  similar: [address: string, fields: object]
  /** The address of the call that removes it. */
  removal?: string
  remove?: (id: string) => Promise<void>
}

const KINDS: Record<string, () => Promise<Made>> = {
  async goods() {
    const { createGoods, deleteGoods, listGoods } = await import('./mall/api')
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
      similar: ['/island/mall/goods/create', { ...fields, price: 2 }],
      removal: '/island/mall/goods/delete',
      remove: (goodsId) => deleteGoods({ islandId, goodsId }),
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
      similar: ['/island/mall/goods/buy', { islandId, goodsId, mtime, memo: OTHER }],
    }
  },
  async 'a role of the client’s own'() {
    const { createRole, listIslandRoles } = await import('@/core/api')
    const fields = { islandId, title: NAME, color: '#3b82f6' }
    return {
      path: '/island/v3/islands/{islandId}/roles/create',
      make: async () => (await createRole(fields)).role.id,
      list: () => listIslandRoles({ islandId }),
      similar: [`/island/v3/islands/${islandId}/roles/create`, { ...fields, color: '#ef4444' }],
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
      similar: [`/island/v3/islands/${islandId}/members/${userId}/punish`, { type: 1, reason: OTHER }],
    }
  },
  async 'an activity'() {
    const { createActivity, deleteActivity, listActivities } = await import('./activity/api')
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
      similar: ['/island/activity/create', { ...fields, description: OTHER }],
      removal: '/island/activity/delete',
      remove: (activityId) => deleteActivity({ islandId, activityId }),
    }
  },
  async 'a clock-in task'() {
    const { createClockInTask, deleteClockInTask, listClockInTasks } = await import('./clock_sign/api')
    const words = { title: NAME, content: '', resourceJson: '[]', memberArrStr: '' }
    const fields = { islandId, ...words, type: 1, startTime: Date.now(), endTime: later() }
    return {
      path: '/islandGadget/clockin/{islandId}/create',
      make: async () => (await createClockInTask(fields)).taskId,
      list: () => listClockInTasks({ islandId, type: 1, size: 100 }),
      similar: [`/islandGadget/clockin/${islandId}/create`, { ...fields, title: OTHER }],
      removal: '/islandGadget/clockin/{taskId}/delete',
      remove: (taskId) => deleteClockInTask({ islandId, taskId }),
    }
  },
  async 'a lottery'() {
    const { createLottery, deleteLottery, listIslandLotteries } = await import('./lottery/api')
    const rewardOf = (name: string) => JSON.stringify([{ rank: 1, name, amount: '1' }])
    const words = { content: '', imageUrls: '[]', rewardJson: rewardOf(NAME) }
    const rest = { type: 1, mode: 1, isPrivate: 0, needCollect: 0, isPoint: 0 } as const
    const fields = { islandId, ...words, ...rest, expireTime: later() }
    return {
      path: '/island/v4/islands/{islandId}/lotteries/create',
      // Long ids round as numbers.
      make: async () => (await createLottery(fields)).lottery.ids,
      list: () => listIslandLotteries({ islandId, size: 100 }),
      similar: [
        `/island/v4/islands/${islandId}/lotteries/create`,
        { ...fields, rewardJson: rewardOf(OTHER) },
      ],
      removal: '/islandGadget/lotteries/{lotteryId}/delete',
      remove: (lotteryId) => deleteLottery({ islandId, lotteryId }),
    }
  },
  async 'a vote'() {
    const { createVote, deleteVote, listIslandVotes } = await import('./vote/api')
    const optionJson = JSON.stringify([1, 2].map((id) => ({ id, content: NAME })))
    const rest = { mode: 1, anonymous: 0, optionJson, maxSelect: 1, joinMode: 1, expireTime: later() }
    const fields = { islandId, topic: NAME, ...rest }
    return {
      path: '/island/v4/islands/{islandId}/votes/create',
      make: async () => (await createVote(fields)).vote.id,
      list: () => listIslandVotes({ islandId, size: 100 }),
      similar: [`/island/v4/islands/${islandId}/votes/create`, { ...fields, topic: OTHER }],
      removal: '/islandGadget/votes/{voteId}/delete',
      remove: (voteId) => deleteVote({ islandId, voteId }),
    }
  },
  async 'a call for help'() {
    const { deleteDeployPost, listDeployPost, publishHelpPost } = await import('./three_kingdoms_deploy/api')
    const { listSeason } = await import('./three_kingdoms_guide/api')
    const [season = ''] = (await listSeason()).list
    const fields = { islandId, invitedUidList: '', season, content: NAME }
    return {
      path: '/threekingdom/post/publish',
      make: async () => (await publishHelpPost(fields)).post.id,
      list: () => listDeployPost({ islandId, size: 100 }),
      similar: ['/threekingdom/post/publish', { ...fields, content: OTHER }],
      removal: '/threekingdom/post/{postId}/delete',
      remove: (postId) => deleteDeployPost({ postId }),
    }
  },
  async 'a design list'() {
    const { createDesignList, deleteDesignList, listUserDesignLists } = await import('./design_list/api')
    return {
      path: '/animalCrossingDesignList/create',
      make: async () => (await createDesignList({ title: NAME })).designList.id,
      list: () => listUserDesignLists({ userId: account.uid, size: 100 }),
      similar: ['/animalCrossingDesignList/create', { title: OTHER }],
      removal: '/animalCrossingDesignList/{listId}/delete',
      remove: deleteDesignList,
    }
  },
  async 'a post'() {
    const { createPost, deletePost, listIslandPosts } = await import('./runtime/api')
    return {
      path: '/animalCrossing/post',
      make: async () => (await createPost({ islandId, content: NAME })).post.id,
      list: () => listIslandPosts({ islandId, size: 100 }),
      similar: ['/animalCrossing/post', { islandId, content: OTHER, type: 1 }],
      removal: '/animalCrossing/post/{postId}/delete',
      remove: (postId) => deletePost({ islandId, postId }),
    }
  },
  async 'an answer to a reply'() {
    const { addComment, createPost, deleteComment, listComments } = await import('./runtime/api')
    const { id: postId } = (await createPost({ islandId, content: NAME })).post
    const { id: parentCommentId } = (await addComment({ postId, content: NAME })).comment
    const { id: replyCommentId } = (
      await addComment({ postId, content: NAME, replyCommentId: parentCommentId })
    ).comment
    return {
      path: '/animalCrossing/comment',
      make: async () => (await addComment({ postId, content: NAME, replyCommentId })).comment.id,
      list: () => listComments({ postId, parentCommentId, size: 100 }),
      similar: ['/animalCrossing/comment', { postId, content: OTHER, replyCommentId }],
      removal: '/animalCrossing/comment/{commentId}/delete',
      remove: (commentId) => deleteComment({ postId, commentId }),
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
      similar: ['/genshinRecruit/comment', { recruitId, content: OTHER }],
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
      similar: ['/island/forward', { targetIslandChannelId: id, ...card, relatedContent: OTHER }],
    }
  },
  async 'a post of an article channel'() {
    const { deleteArticle, getChannelArticles, getIslandChannels, publishArticle } =
      await import('@/core/api')
    const { id: channelId } = (await getIslandChannels({ islandId })).list.find(({ type }) => type === 4)!
    const fields = { channelId, title: NAME, textContent: NAME, richContent: `<p>${NAME}</p>` }
    return {
      path: '/g/v1/article/publish',
      make: async () => (await publishArticle(fields)).article.ids,
      list: () => getChannelArticles({ channelId, size: 100 }),
      similar: ['/g/v1/article/publish', { ...fields, textContent: OTHER }],
      removal: '/island/v3/articles/{articleId}/delete',
      remove: (articleId) => deleteArticle({ articleId }),
    }
  },
  async 'a comment on such a post'() {
    const api = await import('@/core/api')
    const { id: channelId } = (await api.getIslandChannels({ islandId })).list.find(({ type }) => type === 4)!
    const articleId = (await api.getChannelArticles({ channelId })).list[0]!.ids
    return {
      path: '/islandArticle/article/{articleId}/comment/publish',
      make: async () => (await api.publishComment({ articleId, content: NAME })).comment.id,
      async list() {
        const { list } = await api.getCommentList({ articleId, size: 100 })
        return { list: list.map(({ id }) => ({ ids: String(id) })) }
      },
      similar: [`/islandArticle/article/${articleId}/comment/publish`, { content: OTHER }],
      removal: '/island/v3/comments/{commentId}/delete',
      remove: (commentId) => api.deleteArticleComment({ articleId, commentId }),
    }
  },
  async 'a data table'() {
    const { deleteExcel, editExcel, getExcelList } = await import('@/core/api')
    const fields = { islandId, fileName: 'a.csv', fileUrl: `${service.origin}/a.csv` }
    const list = () => getExcelList({ islandId, p: 1, size: 100 })
    return {
      path: '/island/resource/excel/edit',
      async make() {
        await editExcel(fields)
        return (await list()).list[0]?.id
      },
      list,
      similar: ['/island/resource/excel/edit', { ...fields, fileUrl: `${service.origin}/b.csv` }],
      removal: '/island/resource/excel/delete',
      remove: (id) => deleteExcel({ islandId, id: Number(id) }),
    }
  },
  async 'another mobile number'() {
    const { getUserInfoByToken, updateMobile } = await import('@/core/api')
    const numberNow = async () => (await getUserInfoByToken()).webAuthUser!.user.mobile
    const unbindMobile = await numberNow()
    const proof = { code: '8888', unbindMobile, unbindCountryCode: '86', unbindCode: '8888' }
    const fields = { mobile: '13900001111', countryCode: '86', ...proof }
    return {
      path: '/accountV2/updateMobile',
      async make() {
        await updateMobile(fields)
        return numberNow()
      },
      list: async () => ({ list: [{ ids: await numberNow() }] }),
      similar: ['/accountV2/updateMobile', { ...fields, mobile: '13900002222' }],
    }
  },
  async 'a gift'() {
    const { getChannelMessages, getGifts, getIslandChannels, rewardGift } = await import('@/core/api')
    const [gift] = (await getGifts()).gifts
    const { id: channelId } = (await getIslandChannels({ islandId })).list.find(({ type }) => type === 1)!
    const { list: messages } = await getChannelMessages({ channelId })
    const targetId = messages.find(({ uid }) => uid !== account.uid)!.ids!
    const fields = { islandId, targetId, targetType: 1, giftId: gift!.giftId, giftCount: 1 }
    return paid('/pay/transfer/reward', 1, () => rewardGift(gift!, fields), { ...fields, giftCount: 5 })
  },
  async 'a subscription'() {
    const { getSubscriptionPacks, subscribePack } = await import('@/core/api')
    const { list } = await getSubscriptionPacks({ islandId: 1003 })
    const [all, some] = list.map(({ id, subscriptionBell, subscriptionPeriod }) => ({
      packId: id,
      subscribeBell: subscriptionBell,
      subscribePeriod: subscriptionPeriod,
    }))
    return paid('/island/subscription/packs/subscribe', 1, () => subscribePack(all!), some!)
  },
  async 'a withdrawal'() {
    const { withdraw } = await import('@/core/api')
    const fields = { amount: 100, channelType: 1 }
    return paid('/pay/withdraw', 2, () => withdraw(fields), { ...fields, amount: 200 })
  },
}

/** What leaves a bill in an account of a `BILL_TYPE`. */
async function paid(path: string, type: number, pay: () => Promise<unknown>, other: object): Promise<Made> {
  const { getBillPage } = await import('@/core/api')
  const list = async () => {
    const { list: bills } = await getBillPage({ type, size: 100 })
    return { list: bills.map(({ orderNo }) => ({ ids: orderNo })) }
  }
  const make = async () => {
    await pay()
    return (await list()).list[0]?.ids
  }
  return { path, make, list, similar: [path, other] }
}

it.each(Object.entries(KINDS))(
  '%s is made once, and removed, when the answer gets lost',
  async (_, kindOf) => {
    const { path, make, list, removal, remove } = await kindOf()
    const idsIn = async () => (await list()).list.map(({ ids, id }) => String(ids ?? id))
    const before = await idsIn()
    await door('fault', { path, instead: 'half' })
    const made = String(await make())
    expect((await idsIn()).filter((id) => !before.includes(id))).toEqual([made])
    if (!remove) return
    await door('fault', { path: removal, instead: 'half' })
    await remove(made)
    expect(await idsIn()).toEqual(before)
  },
)

it('tells a refusal once, though the list that is read before is refused as well', async () => {
  const { httpHooks } = await import('@/core/requests/http')
  const told: string[] = []
  httpHooks.toast = ({ message }) => void told.push(message)
  const refuse = (message: string, times: number) => door('fault', { path: '*', status: -5, message, times })
  // Whoever publishes a post tells of its failures.
  const { 'a post of an article channel': _, ...kinds } = KINDS
  for (const [name, kindOf] of Object.entries(kinds)) {
    const { make } = await kindOf()
    await refuse(name, 99)
    await expect(make()).rejects.toThrow(name)
    await refuse('', 0)
    told.push(...[...document.querySelectorAll('.message-toast')].map(({ textContent }) => textContent))
    document.body.replaceChildren()
  }
  expect(told).toEqual(Object.keys(kinds))
})

it('tells no success when nothing was made but something similar elsewhere', async () => {
  const { httpHooks } = await import('@/core/requests/http')
  const { bus } = await import('./runtime/bus')
  const kinds: [name: string, kind: Made][] = []
  for (const [name, kindOf] of Object.entries(KINDS)) kinds.push([name, await kindOf()])
  const lost = vi.fn()
  httpHooks.noAnswer = lost
  bus.$on('SERVICE_UNREACHABLE', lost)

  // A page of the network stands in the answer's place, and nothing is done.
  for (const [, { path }] of kinds) await door('fault', { path, instead: 'page' })
  const outcomes = kinds.map(([name, { make }]) =>
    make().then(
      () => `${name} was told as a success`,
      () => '',
    ),
  )
  await vi.waitFor(() => expect(lost).toHaveBeenCalledTimes(kinds.length), 60_000)

  const call = createCaller(service.origin, account)
  for (const [name, { similar }] of kinds) {
    const { status, message } = await call(similar[0], similar[1] as Record<string, string>)
    expect([name, status, message]).toEqual([name, 0, expect.anything()])
  }
  expect((await Promise.all(outcomes)).filter(Boolean)).toEqual([])
})
