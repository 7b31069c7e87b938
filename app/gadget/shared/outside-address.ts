import { hmac } from '@noble/hashes/hmac.js'
import { md5 } from '@noble/hashes/legacy.js'
import { utf8ToBytes } from '@noble/hashes/utils.js'
import { settings } from '@/core/constants'
import { decode } from '../runtime/utils/values'

/** An address with one well-formed query, however many "?" it came with; nothing unless it leads to the web. */
export function webAddress(url = ''): string {
  const [start = '', ...pieces] = url.split('?')
  const address = pieces.length > 0 ? `${start}?${pieces.join('&')}` : start
  return /^https?:\/\//i.test(address) && URL.canParse(address) ? address : ''
}

export interface PublicIdentity {
  avatar: string
  kivoId: string
  nick: string
}

/** Tells an outside app who uses it, signed with the key agreed with its maker. */
export function signedAddress(url: string, identity: PublicIdentity): string {
  const address = webAddress(decode(url))
  if (!address) return ''
  const { avatar, kivoId, nick } = identity
  const text = `avatar=${avatar}&kivoId=${kivoId}&nick=${nick}`
  const key = settings.outsideAppKeys[new URL(address).host] ?? ''
  const sig = btoa(String.fromCharCode(...hmac(md5, utf8ToBytes(key), utf8ToBytes(text))))
  const query = Object.entries({ avatar, kivoId, nick, sig }).map(
    ([name, value]) => `${name}=${encodeURIComponent(value)}`,
  )
  return `${address}${address.includes('?') ? '&' : '?'}${query.join('&')}`
}
