import { addressIn, mayReceiveToken, safeUrl } from '@/api'
import type { PageQuery } from '@/platform'

/** The address of a report or outside link with all that its opener gave, and the token where it may go. */
export function linkAddress(query: PageQuery, token: string | undefined, now: number) {
  const link = safeUrl(addressIn(query, 'link'))
  if (!link) return undefined
  const pairs = Object.entries(query.raw).filter(([name]) => name !== 'link')
  if (token && mayReceiveToken(link)) pairs.push(['token', encodeURIComponent(token)])
  pairs.push(['t', String(now)])
  return `${link}${link.includes('?') ? '&' : '?'}${pairs.map((pair) => pair.join('=')).join('&')}`
}
