import { addressIn, mayHoldToken, safeUrl } from '@/api'
import { device, type PageQuery } from '@/platform'

/**
 * The address of a report or outside link with all parameters from its opener, and the token if the host may have it.
 */
export function linkAddress(query: PageQuery, token: string | undefined, now: number) {
  const link = safeUrl(addressIn(query, 'link'), { http: true })
  if (!link) return undefined
  const pairs = Object.entries(query.raw).filter(([name]) => name !== 'link')
  if (token && mayHoldToken(link)) pairs.push(['token', encodeURIComponent(token)])
  pairs.push(['t', String(now)])
  return `${link}${link.includes('?') ? '&' : '?'}${pairs.map((pair) => pair.join('=')).join('&')}`
}

/** A page that was loaded over https can't embed one over http; that of a native shell can. */
export const canStandHere = (address: string) =>
  address.startsWith('https:') || location.protocol === 'http:' || device.platform !== 'web'
