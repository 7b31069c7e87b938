import { shell } from 'electron'
import { isWebAddress, mayOpenOutside } from '@contract/outside-addresses'
import { log } from './logs'

function open(address: string, isAllowed: boolean): void {
  if (!isAllowed) {
    log.warn('address not opened', address)
    return
  }
  shell.openExternal(address).catch((error: unknown) => log.error('openExternal fail', error))
}

/** Opens an address with the system's program for it, if the address is of a kind that may leave the client. */
export const openOutside = (address: string): void => open(address, mayOpenOutside(address))

/** Opens what a page leads to by itself. It may be anybody's page, and other programs are none of its business. */
export const openLinkedPage = (address: string): void => open(address, isWebAddress(address))
