import type { PageQuery } from '@/platform'
import { isPictureHost, isSafeHost } from './hosts'

/**
 * Checks every address from outside before it is used in a frame, a link or a picture. Allowed are https, http only on the
 * installation's own hosts or where the caller sends no secret along, and blobs where the caller can show them without
 * running them.
 * Returns the address as the browser reads it, so that the checked host is the one that is opened.
 */
export function safeUrl(address: string | undefined, { blob = false, http = false } = {}): string | undefined {
  if (!address?.trim()) return undefined
  let url: URL
  try {
    url = new URL(address, location.href)
  } catch {
    return undefined
  }
  if (url.protocol === 'blob:') return blob ? url.href : undefined
  if (!/^https?:$/.test(url.protocol)) return undefined
  return http || isPictureHost(url.href) || isSafeHost(url.href) ? url.href : undefined
}

/** The address of a picture or a video. One by http is asked for by https, as browsers do. */
export const safePicture = (address: string | undefined) =>
  safeUrl(address) ?? safeUrl(address?.replace(/^http:/i, 'https:'))

/** An address in a page's query: pages pass it encoded, menu entries plain, with escape sequences of its own. */
export function addressIn(query: PageQuery, name: string) {
  const raw = query.raw[name] ?? ''
  return /^https?:/i.test(raw) ? raw : query.text(name)
}
