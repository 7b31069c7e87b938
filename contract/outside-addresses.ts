const WEB = ['http:', 'https:']
const PROGRAMS = ['kivolive:', 'steam:']

const isOneOf = (schemes: string[], address: string) =>
  URL.canParse(address) && schemes.includes(new URL(address).protocol)

/** Whether an address is a web page's. What others write leads nowhere else. */
export const isWebAddress = (address: string): boolean => isOneOf(WEB, address)

/** Whether the client may have the operating system open an address of its own. */
export const mayOpenOutside = (address: string): boolean => isOneOf([...WEB, ...PROGRAMS], address)
