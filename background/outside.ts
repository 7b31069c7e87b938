import { shell } from 'electron'
import { mayOpenOutside } from '@contract/outside-addresses'
import { log } from './logs'

/** Opens an address with the system's program for it, if the address is of a kind that may leave the client. */
export function openOutside(address: string): void {
  if (!mayOpenOutside(address)) {
    log.warn('address not opened', address)
    return
  }
  shell.openExternal(address).catch((error: unknown) => log.error('openExternal fail', error))
}
