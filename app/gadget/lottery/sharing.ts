import type { Ref } from 'vue'
import { openKiPopup, shareAction, toIslandChannel, toMiniProgram } from '../kit'
import { ISLAND_RELATED_TYPE_LOTTERY, MPURL_APP_TYPE_LOTTERY } from '../runtime/constants'
import { $ba } from '../runtime/report'
import { user } from '../runtime/store'
import { mpUrlToApp, picturesIn } from '../runtime/utils/addresses'
import { LOTTERY_TYPE, type Lottery, type LotteryDetail } from './api'
import { DEFAULT_SHARE_IMAGE, idOf, shareText } from './lottery'
import ZuLotteryPoster from './ZuLotteryPoster.vue'

/** Where joining brings the sharer more tickets, the link says who shares. */
const sharerPart = ({ mode, isHelp }: Lottery) =>
  mode === LOTTERY_TYPE.HIGH || isHelp ? `&shareUid=${user.user.uid}` : ''

/** The card of a WeChat chat. */
function miniProgramCard(lottery: Lottery) {
  const { rewardList, imageUrls, islandId } = lottery
  return {
    imageUrl: picturesIn(imageUrls)[0] ?? DEFAULT_SHARE_IMAGE,
    title: shareText(`${user.user.nickName}邀请你参加抽奖：`, rewardList),
    path: `pages/packageExpand/lottery/detail/main?islandId=${islandId}&id=${idOf(lottery)}${sharerPart(lottery)}`,
  }
}

const trackInvitation = (lottery: Lottery) =>
  $ba.trackEvent('lottery_click_help_app', String(idOf(lottery)), '点击邀请好友参与抽奖')

/** The ways in which the lottery that a view shows can be shared. */
export function useSharing(
  data: Readonly<Ref<LotteryDetail | undefined>>,
  {
    mayShareAll,
    report,
  }: {
    /** Whether the user may post also those for friends into channels. */
    mayShareAll: () => boolean
    report: (event: string) => void
  },
) {
  /** The stored pictures, by the records that they show. */
  const posters = new WeakMap<Lottery, string>()
  function showPoster() {
    const { lottery, island } = data.value!
    const onDrawn = (address: string) => void posters.set(lottery, address)
    openKiPopup({ props: { lottery, island, drawn: posters.get(lottery), onDrawn } }, ZuLotteryPoster)
  }

  function invite() {
    const { lottery } = data.value!
    trackInvitation(lottery)
    report('miniapp_lottery_join_invite')
    void toMiniProgram(miniProgramCard(lottery)).act(() => {})
  }

  function share() {
    const { lottery } = data.value!
    $ba.trackEvent('lottery_click_share_app', String(idOf(lottery)), '点击立即分享')
    report('miniapp_lottery_invite')
    const card = miniProgramCard(lottery)
    const toIsland = toIslandChannel({
      sourceIslandId: String(lottery.islandId),
      imageUrl: card.imageUrl,
      content: card.title,
      relatedType: ISLAND_RELATED_TYPE_LOTTERY,
      jumpUrl: mpUrlToApp(MPURL_APP_TYPE_LOTTERY, { id: idOf(lottery) }) + sharerPart(lottery),
    })
    const toFriend = toMiniProgram(card)
    shareAction({
      ways: [
        ...(lottery.mode !== LOTTERY_TYPE.HIGH || mayShareAll() ? [toIsland] : []),
        {
          ...toFriend,
          act(close) {
            trackInvitation(lottery)
            return toFriend.act(close)
          },
        },
        { title: '生成海报', icon: 'image', act: showPoster },
      ],
    })
  }
  return { invite, share }
}
