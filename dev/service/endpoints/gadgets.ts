import { PERMISSION } from '../codes'
import type { Endpoints } from '../http'
import { islandFor, islandOf } from '../lookup'
import type { World } from '../world'

/** The service's gadgets by id. */
const CATALOGUE = [
  { gadgetId: 4, gadgetName: '群抽奖', type: 1, page: 'lottery' },
  { gadgetId: 5, gadgetName: '群投票', type: 1, page: 'vote' },
  { gadgetId: 24, gadgetName: '每日打卡', type: 1, page: 'clock_sign' },
  { gadgetId: 40, gadgetName: '群商城', type: 2, page: 'mall' },
  { gadgetId: 45, gadgetName: '活动报名', type: 1, page: 'activity' },
  // For those who build such pages.
  { gadgetId: 99, gadgetName: '组件', type: 1, page: 'gallery' },
]
const KINDS = ['互动玩法', '群经济']

const record = ({ gadgetId, gadgetName }: (typeof CATALOGUE)[number], { origin }: World) => ({
  gadgetId,
  gadgetName,
  iconUrl: `${origin}/picture/icon/gadget-${gadgetId}.svg`,
})

export const gadgets: Endpoints = {
  '/island/v2/gadgets': {
    open(call) {
      const island = islandOf(call)
      const installed = CATALOGUE.filter(({ gadgetId }) => island.gadgets.includes(gadgetId))
      return {
        list: installed.map((gadget) => ({
          ...record(gadget, call.world),
          id: gadget.gadgetId,
          islandId: island.id,
          jumpUrl: `kivolive://gadget/${gadget.gadgetId}`,
        })),
      }
    },
  },
  '/island/gadgetListV2'(call) {
    const island = islandOf(call)
    const list = KINDS.map((name, index) => {
      const ofKind = CATALOGUE.filter(({ type }) => type === index + 1)
      const gadgetList = ofKind.map((gadget) => ({
        ...record(gadget, call.world),
        isInstalled: island.gadgets.includes(gadget.gadgetId),
      }))
      return { type: index + 1, name, gadgetList }
    })
    return { list }
  },
  '/island/getGadgetEndpoint'({ fields }) {
    const gadget = CATALOGUE.find(({ gadgetId }) => gadgetId === Number(fields.gadgetId))
    return { url: gadget ? `https://www.kivo.example/gadget/${gadget.page}.html#/` : '' }
  },
  '/island/gadget/install'(call) {
    const { gadgets: installed } = islandFor(call, PERMISSION.MANAGE_CHANNELS)
    const gadgetId = Number(call.fields.gadgetId)
    if (!installed.includes(gadgetId)) installed.push(gadgetId)
  },
  '/island/gadget/uninstall'(call) {
    const island = islandFor(call, PERMISSION.MANAGE_CHANNELS)
    island.gadgets = island.gadgets.filter((id) => id !== Number(call.fields.gadgetId))
  },
}
