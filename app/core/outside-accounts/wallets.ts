import { confirmBindUPowerWallet } from '@/core/api'
import { openers } from '@/core/popups/openers'

/** Links the wallets that came with a Bilibili account, and shows which. */
export async function linkWallets(addresses: string[] | undefined): Promise<void> {
  if (!addresses?.length) return
  const { list = [] } = await confirmBindUPowerWallet()
  if (list.length) void openers.popupNftLinkResult({ list: list.map((entry) => ({ message: '', ...entry })) })
}
