const STEAM_PAGES = /^steam:\/\/(?:open\/settings|url\/SteamIDPage\/\d+)$/
const SCHEMES = new Set(['http:', 'https:', 'mailto:', 'kivolive:'])

/** Whether an address may be handed to the operating system to open. */
export function mayOpenOutside(address: string): boolean {
  if (STEAM_PAGES.test(address)) return true
  return URL.canParse(address) && SCHEMES.has(new URL(address).protocol)
}
