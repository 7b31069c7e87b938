import { defineAsyncComponent, type Component } from 'vue'
import { MENU_TYPE } from './menu'

const page = (load: () => Promise<{ default: Component }>) => defineAsyncComponent(load)

/**
 * The pages of the management window, each of which loads when it is first shown. All get `parentMenu`, and besides what
 * the frame holds and they declare: `identityGroupList`, `permissionList`, `channel`, `data`.
 */
export const PAGES: Partial<Record<number, Component>> = {
  [MENU_TYPE.ISLAND_BUSINESS]: page(() => import('../account/IslandBusiness.vue')),
  [MENU_TYPE.ISLAND_GIFTS]: page(() => import('../gifts/IslandGifts.vue')),
}
