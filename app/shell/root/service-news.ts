import { checkUpgrade, getClientConfigs } from '@/core/api'
import { WEB_HOST } from '@/core/constants'
import { clientVersion, OWN_CLIENT_TYPE } from '@/core/requests/http'
import { store } from '@/core/store'
import { isDesktopClient } from '@/core/utils/environment'
import { showModal, toast } from '@/core/utils/feedback'
import { dealOtherLink } from '@/core/utils/links'
import { firstViewShown } from './first-view'

async function fetchUpgradeInfo(): Promise<void> {
  const { canUpgrade, upgradeInfo } = await checkUpgrade()
  if (!canUpgrade) return
  const { confirm } = await showModal({
    title: '更新提示',
    content: upgradeInfo,
    confirmText: '去更新',
    cancelText: '下次再说',
  })
  if (!confirm) return
  toast('前往官网下载中')
  dealOtherLink(WEB_HOST)
}

export async function fetchClientConfigs(): Promise<void> {
  const config = await getClientConfigs({ clientType: OWN_CLIENT_TYPE, clientVersion })
  if (config) store.commit('UPDATE_CLIENT_CONFIG', config)
}

/** Asks what the service has decided about this client. A failure changes nothing. */
export async function askService(): Promise<void> {
  fetchClientConfigs().catch(console.warn)
  await firstViewShown
  if (isDesktopClient) fetchUpgradeInfo().catch(console.warn)
}
