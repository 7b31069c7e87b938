/** The pages that the frame opens, by the names of their files. */
export const PAGES = new Set([
  'activity',
  'activity_school',
  'annual_review',
  'chat_gpt',
  'circle',
  'clock_sign',
  'cloud_album',
  'currency',
  'design_list',
  'friend_card',
  'gallery',
  'genshin_cards',
  'genshin_map',
  'genshin_recruit',
  'handbook',
  'handbook_exchange',
  'holy_relic',
  'island',
  'level',
  'lottery',
  'mall',
  'nft_wall',
  'three_kingdoms_deploy',
  'three_kingdoms_guide',
  'veg_predict',
  'villagers_move',
  'vote',
])

/** The address of one of the client's own gadget pages; nothing for any other, which strangers may have written. */
export function gadgetAddress(address: string): string | undefined {
  const url = URL.canParse(address, location.href) ? new URL(address, location.href) : undefined
  const [, page = ''] = /^\/gadget\/(\w+)\.html$/.exec(url?.pathname ?? '') ?? []
  return url?.origin === location.origin && PAGES.has(page) ? url.href : undefined
}
