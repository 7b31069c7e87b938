import type { Router } from 'vue-router'
import { openKiActionSheet } from '../kit'
import { GOODS_TYPE } from '../runtime/mall-constants'

/** Asks what kind of goods there shall be, and opens the way to them. */
export async function publishGoods(router: Router, islandId: string): Promise<void> {
  const { tapIndex } = await openKiActionSheet({ itemList: [{ title: '身份组' }, { title: '自定义商品' }] })
  const { idgroup, custom } = GOODS_TYPE
  if (tapIndex === 0) void router.push({ name: 'selectIdGroup', query: { islandId, type: idgroup } })
  if (tapIndex === 1) void router.push({ name: 'Create', query: { islandId, type: custom } })
}
