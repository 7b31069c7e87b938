import { settings } from '../settings'

const { domain, playerHost } = settings.videoSite

/**
 * The address of a video's frame as the page may load it: over https, from the player of the video service or from
 * another part of its site. Any other address gives nothing.
 */
export function videoFrameAddress(text: string | null | undefined): string | undefined {
  const address = (text ?? '').trim().replace(/^\/\//, 'https://')
  if (!URL.canParse(address)) return undefined
  const { protocol, hostname, href } = new URL(address)
  const isKnown = [domain, playerHost].some((host) => hostname === host || hostname.endsWith(`.${host}`))
  return protocol === 'https:' && isKnown ? href : undefined
}
