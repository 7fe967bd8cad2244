import type { PageQuery } from '@/platform'
import { isPictureHost, isSafeHost } from './hosts'

/**
 * The one gate for addresses from outside that go into a frame, a link or a picture: https, http only on the
 * installation's own hosts or where the caller sends nothing secret along, and blobs where the caller can show them
 * without running them.
 * Gives the address as the browser reads it, so that nobody checks one host and opens another.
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

/** An address in a page's query: pages hand it over encoded, menu entries as it stands, with escapes of its own. */
export function addressIn(query: PageQuery, name: string) {
  const raw = query.raw[name] ?? ''
  return /^https?:/i.test(raw) ? raw : query.text(name)
}
