import { offerActions, openKiPopup } from '../kit'
import { bus } from '../runtime/bus'
import { toast } from '../runtime/feedback'
import { wayBack } from '../runtime/navigation'
import { useSave } from '../runtime/save'
import { ACTIVITY_STATE, cancelTopActivity, deleteActivity, topActivity, type Activity } from './api'
import DeleteConfirmPopup from './DeleteConfirmPopup.vue'

const DELETE = '删除活动'

/** What administrators do with the activity that they see. */
export function useManagement(
  setTop: (id: number, isTop: boolean) => void,
  edit: (activity: Activity) => void,
) {
  const { save } = useSave()

  async function pin({ islandId, id: activityId }: Pick<Activity, 'islandId' | 'id'>, isTop = true) {
    const change = isTop ? topActivity : cancelTopActivity
    if (!(await save(() => change({ islandId, activityId })))) return
    setTop(activityId, isTop)
    toast(isTop ? '置顶成功' : '取消置顶成功')
  }

  async function remove({ islandId, id: activityId }: Activity) {
    const goBack = wayBack()
    if (!(await save(() => deleteActivity({ islandId, activityId }), '删除中...'))) return
    toast('已删除')
    bus.$emit('REFRESH_LIST')
    goBack()
  }
  const askToRemove = (activity: Activity) =>
    openKiPopup(
      {
        success({ confirm, value }: { confirm?: true; value?: string }) {
          if (!confirm) return undefined
          return value === DELETE ? remove(activity) : toast('验证不通过')
        },
      },
      DeleteConfirmPopup,
    )

  const openSettings = (activity: Activity) =>
    offerActions([
      ...(activity.state === ACTIVITY_STATE.END
        ? []
        : [{ title: '编辑活动信息', act: () => edit(activity) }]),
      activity.top
        ? { title: '取消置顶', act: () => pin(activity, false) }
        : { title: '置顶活动', act: () => pin(activity) },
      ...(activity.deleted ? [] : [{ title: DELETE, act: () => askToRemove(activity) }]),
    ])
  return { pin, openSettings }
}
