import { computed, watch } from 'vue'
import { getJoinConfigWeb, leaveIsland as askToLeave, requestIslandJoin } from '@/core/api'
import { bus } from '@/core/bus'
import { ISLAND_JOIN_AUTH_TYPE } from '@/core/constants'
import { ApiError } from '@/core/http'
import { openers } from '@/core/openers'
import { store } from '@/core/store'
import type { Island } from '@/core/types'
import { showLoading, showModal, toast } from '@/core/utils/feedback'
import { quitVoice } from './channel-items'
import type { Column } from './column'

/** The service refuses to let somebody join, and says why. */
const JOIN_REFUSED = -15000

const WITH_CARD: number[] = [
  ISLAND_JOIN_AUTH_TYPE.APPLY_JOIN,
  ISLAND_JOIN_AUTH_TYPE.QUESTION_ANSWER,
  ISLAND_JOIN_AUTH_TYPE.PASS_TEST,
]

/** Joining and leaving the open island, and the bar that asks its visitors to join. */
export function useIslandMembership({ place, viewer, shownIslandId }: Column) {
  async function joinIsland() {
    if (!viewer.value.uid) return void openers.login()
    const { islandId } = place
    const hideLoading = showLoading()
    try {
      const { configVO } = await getJoinConfigWeb({ islandId })
      const { joinType } = configVO
      if (joinType === ISLAND_JOIN_AUTH_TYPE.EVERYBODY_JOIN) await joinAtOnce(islandId)
      if (joinType === ISLAND_JOIN_AUTH_TYPE.NOBODY_JOIN) toast('该群不允许任何人加入')
      if (WITH_CARD.includes(joinType)) {
        void openers.showIslandCard({ island: store.state.island.island as Island, config: configVO })
      }
    } catch (error) {
      const isRefusal = error instanceof ApiError && error.status === JOIN_REFUSED
      if (isRefusal) toast({ type: 'error', message: error.message })
    } finally {
      hideLoading()
    }
  }

  async function joinAtOnce(islandId: number) {
    const { member } = await requestIslandJoin({ islandId })
    if (!member) return
    toast('恭喜加入成功')
    bus.$emit('UPDATE_ISLAND_INFO')
  }

  async function quitIsland() {
    const { islandId } = place
    const { confirm } = await showModal({ title: '提示', content: '确定要退出超级群？' })
    if (!confirm) return
    const { voiceState, islandId: voiceIslandId } = store.state.voice
    if (voiceState && voiceIslandId === islandId) quitVoice()
    await askToLeave({ islandId }).then(
      () => toast('成功退群'),
      () => {},
    )
  }

  const isVisitor = computed(
    () => shownIslandId.value > 0 && shownIslandId.value === place.islandId && !viewer.value.isMember,
  )
  // Somebody else may have used the bar meanwhile, so every other channel puts it right.
  watch([isVisitor, () => store.state.island.channel.id], ([shown]) => {
    if (!shown) return bus.$emit('SET_NOTIFICATION', false)
    bus.$emit('SET_NOTIFICATION', {
      type: 'info',
      message: '当前处于访客模式，赶紧加入超级群开始互动吧！',
      hasBtn: '立即加入',
      btnClose: false,
      btnClick: joinIsland,
    })
  })

  return { joinIsland, quitIsland }
}
