import { getResourceTableColumns, publishResourceChannelConfig } from '@/core/api'
import { useLoad, useRequest } from '@/core/requests'

type Columns = Awaited<ReturnType<typeof getResourceTableColumns>>

/** Loads what a channel's posts can be sorted and filtered by, and stores a part of it. */
export function useConfiguration(
  { channelId, tableId }: { channelId: number; tableId: number },
  show: (stored: Columns) => void,
) {
  const { data, state, reload } = useLoad(() => getResourceTableColumns({ channelId, tableId }), show)
  void reload()
  const { isBusy, run } = useRequest()
  const save = (fields: { orderConfigJson: string } | { filterConfigJson: string }) =>
    run(() => publishResourceChannelConfig({ channelId, tableId, ...fields }))
  return { data, state, reload, isBusy, save }
}
