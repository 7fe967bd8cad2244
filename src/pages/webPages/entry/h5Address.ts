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
  const given = (name: string, otherwise: unknown = '') => query.text(name) || otherwise
  const user = who && mayHoldToken(src) ? who : {}
  const context = {
    accessToken: user.aliToken,
    ouId: given('ouId', user.ouId),
    userId: given('userId', user.userId),
    ouName: given('ouName', user.ouName),
    v: now,
    userName: given('userName', user.userName),
    userCode: given('userCode', user.userCode),
    role: given('role'),
    ouCode: user.ouCode,
    custId: given('custId'),
    ymonth: given('ymonth'),
    contactCode: given('contactCode'),
    customerId: given('customerId'),
    areaId: given('areaId'),
    fromAppPage: given('fromAppPage'),
    source: given('source'),
  }
  const pairs = Object.entries(context).map(([name, value]) => `${name}=${encodeURIComponent(String(value ?? ''))}`)
  // Even after another "?": the address ends in a hash route, which has a query of its own.
  return `${src}?${pairs.join('&')}`
}
