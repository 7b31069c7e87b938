import { PERMISSION, STATUS } from '../codes'
import { refuse, type Endpoints } from '../http'
import { islandFor, islandOf } from '../lookup'
import type { World } from '../world'

const KINDS = ['互动玩法', '群经济', '社区', '动森', '原神', '三国']

/**
 * The service's gadgets by their numbers, each with the name of its page; those from 101 on have a number of this
 * service's own.
 */
export const CATALOGUE = (
  [
    [4, '群抽奖', '互动玩法', 'lottery'],
    [5, '群投票', '互动玩法', 'vote'],
    [24, '每日打卡', '互动玩法', 'clock_sign'],
    [45, '活动报名', '互动玩法', 'activity'],
    [101, '高校社区', '互动玩法', 'activity_school'],
    // For those who build such pages.
    [99, '组件', '互动玩法', 'gallery'],
    [40, '群商城', '群经济', 'mall'],
    [102, '群积分', '群经济', 'currency'],
    [103, '交友卡', '群经济', 'friend_card'],
    [3, '群友圈', '社区', 'circle'],
    [36, '群藏品墙', '社区', 'nft_wall'],
    [104, '云相册', '社区', 'cloud_album'],
    [105, '经验系统', '社区', 'level'],
    [106, '群管理', '社区', 'island'],
    [107, '年度回忆', '社区', 'annual_review'],
    [108, '智能助手', '社区', 'chat_gpt'],
    [11, '造景清单', '动森', 'design_list'],
    [109, '图鉴', '动森', 'handbook'],
    [110, '交换市场', '动森', 'handbook_exchange'],
    [111, '村民搬家', '动森', 'villagers_move'],
    [112, '菜价预测', '动森', 'veg_predict'],
    [19, '原神组队', '原神', 'genshin_recruit'],
    [20, '原神名片', '原神', 'genshin_cards'],
    [113, '原神地图', '原神', 'genshin_map'],
    [114, '圣遗物推荐', '原神', 'holy_relic'],
    [21, '配将求助', '三国', 'three_kingdoms_deploy'],
    [115, '开荒攻略', '三国', 'three_kingdoms_guide'],
  ] as const
).map(([gadgetId, gadgetName, kind, page]) => ({ gadgetId, gadgetName, kind, page }))

/** Where a page begins that has no view at its root. */
const FIRST_VIEWS: Partial<Record<string, string>> = { currency: 'user-home', island: 'islanders' }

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
      const ofKind = CATALOGUE.filter((gadget) => gadget.kind === name)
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
    if (!gadget) refuse(STATUS.refused, '应用不存在')
    return { url: `https://www.kivo.example/gadget/${gadget.page}.html#/${FIRST_VIEWS[gadget.page] ?? ''}` }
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
