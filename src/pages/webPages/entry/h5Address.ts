import { addressIn, mayHoldToken, safeUrl } from '@/api'
import type { PageQuery } from '@/platform'
import type { UserInfo } from '@/store'

/**
 * The address of an H5 page with the user's context, in the order that these pages expect. `who` is only given when the
 * app itself opens the page, and only sent to the chain's own hosts.
 */
export function h5Address(query: PageQuery, who: (Partial<UserInfo> & { aliToken?: string }) | undefined, now: number) {
  const src = safeUrl(addressIn(query, 'src'))
  if (!src) return undefined
  const readQuery = (name: string, otherwise: unknown = '') => query.text(name) || otherwise
  const user = who && mayHoldToken(src) ? who : {}
  const context = {
    accessToken: user.aliToken,
    ouId: readQuery('ouId', user.ouId),
    userId: readQuery('userId', user.userId),
    ouName: readQuery('ouName', user.ouName),
    v: now,
    userName: readQuery('userName', user.userName),
    userCode: readQuery('userCode', user.userCode),
    role: readQuery('role'),
    ouCode: user.ouCode,
    custId: readQuery('custId'),
    ymonth: readQuery('ymonth'),
    contactCode: readQuery('contactCode'),
    customerId: readQuery('customerId'),
    areaId: readQuery('areaId'),
    fromAppPage: readQuery('fromAppPage'),
    source: readQuery('source'),
  }
  const pairs = Object.entries(context).map(([name, value]) => `${name}=${encodeURIComponent(String(value ?? ''))}`)
  // Even after another "?": the address ends in a hash route, which has a query of its own.
  return `${src}?${pairs.join('&')}`
}
