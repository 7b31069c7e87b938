import { computed } from 'vue'
import { openColumnPicker } from '../kit'
import { isExpSystemOpen, listLevels } from '../runtime/api'
import { useViewLoad } from '../runtime/view'

/** What can be chosen until the island's own levels are known. */
const FIRST_LEVELS = [1, 2, 3]

/** For forms that admit members from an experience level on; level 0 stands for no limit. */
export function useMinLevel() {
  const { data } = useViewLoad(async ({ islandId = '' }) => {
    const { expOpen } = await isExpSystemOpen({ islandId })
    if (!expOpen) return undefined
    const given = await listLevels({ islandId }).catch(() => undefined)
    return given?.list.map(({ level }) => level) ?? FIRST_LEVELS
  })
  return {
    /** Whether the island has levels at all. */
    hasLevels: computed(() => Boolean(data.value)),
    pickLevel: (value: number, choose: (level: number) => void) =>
      openColumnPicker({
        title: '最低参与等级',
        options: [0, ...(data.value ?? [])].map((level) => ({
          value: level,
          label: level ? `${level}` : '关闭',
        })),
        value,
        success: (answer) => void (answer.confirm && choose(answer.value)),
      }),
  }
}
