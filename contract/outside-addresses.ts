const SCHEMES = new Set(['http:', 'https:', 'kivolive:', 'steam:'])

/** Whether an address may be handed to the operating system to open. */
export const mayOpenOutside = (address: string): boolean =>
  URL.canParse(address) && SCHEMES.has(new URL(address).protocol)
