import type { PointsConfig } from '@/core/types'
import { changedSince, saveOver } from '@/core/requests/edits'
import { useRequest } from '@/core/requests'
import { openKiModal } from '../../kit'
import { showLoading, toast } from '../../runtime/feedback'
import { wayBack } from '../../runtime/navigation'
import { checkNumber } from '../../runtime/utils/values'
import { useViewForm } from '../../runtime/view'
import { GET_POINTS_BASEINFO, SET_POINTS_CONFIG } from '../store'

type Amounts = 'siKeepDays' | 'siKeepPoint' | 'ivMultiUsers' | 'ivMultiPoint'

const read = async (islandId?: string) =>
  (await GET_POINTS_BASEINFO({ islandId, refresh: true }))?.pointsConfig

/** The rules as they are by now, with what was changed here. A number that was typed is a text, and no change. */
function withChanges(before: PointsConfig, edited: PointsConfig, now: PointsConfig): PointsConfig {
  const asRead = ([name, value]: [string, unknown]) => {
    const read = before[name as keyof PointsConfig]
    return [name, String(value) === String(read) ? read : value]
  }
  return {
    ...changedSince(before, Object.fromEntries(Object.entries(edited).map(asRead)), now),
    attr: changedSince(before.attr, edited.attr, now.attr),
  }
}

/** A copy of the rules to edit. There is none, and so nothing to save, before they have loaded. */
export function useRule() {
  const {
    query,
    data,
    form: rule,
    state,
    reload,
  } = useViewForm(
    ({ islandId }) => read(islandId),
    (config): PointsConfig | undefined => (config ? { ...config, attr: { ...config.attr } } : undefined),
  )

  const { isBusy, run } = useRequest()
  const save = (send: (islandId: string, edited: PointsConfig) => Promise<{ pointsConfig: PointsConfig }>) =>
    run(async () => {
      const { islandId = '' } = query.value
      const goBack = wayBack()
      const hide = showLoading('保存中...')
      try {
        const before = data.value!
        const edited = rule.value!
        // A page sends all of its rules, also those that somebody else has changed meanwhile.
        const { pointsConfig } = await saveOver(
          `points rules ${islandId}`,
          async () => (await read(islandId)) ?? before,
          (now) => withChanges(before, edited, now),
          (rules) => send(islandId, rules),
        )
        SET_POINTS_CONFIG(islandId, pointsConfig)
        goBack()
      } finally {
        hide()
      }
    })

  /** Edits two amounts that belong together. */
  const editPair = (title: string, fields: { title: string; name: Amounts }[]) =>
    openKiModal({
      title,
      promptList: fields.map((field) => ({
        title: field.title,
        type: 'number',
        value: rule.value?.[field.name],
      })),
      success({ confirm, ...answer }) {
        if (!confirm || !('promptList' in answer)) return
        const amounts = answer.promptList.map(({ value }) => String(value ?? '').trim())
        if (!amounts.every((amount) => checkNumber(amount))) return false
        for (const [place, { name }] of fields.entries()) rule.value![name] = amounts[place]!
      },
    })
  return { rule, data, state, reload, isBusy, save, editPair }
}

export function hasKeyword(keyword: string): boolean {
  if (!keyword.trim()) toast('请输入触发关键词')
  return Boolean(keyword.trim())
}
