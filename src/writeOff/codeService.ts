import type { Text, Translate } from '@/api'
import { isKnownDate } from '@/common'

/** The result for a code: the prize of an activity, or a coupon. */
export interface Found {
  /** The code of an activity. */
  luckCode?: string
  activeName?: string
  prizeName?: string
  memberName?: string
  headerPic?: string
  /** When the code was written off. Until then it is empty, or has a year that means "no date". */
  luckTime?: string | null

  couponCode?: string
  couponName?: string
  /** One of `statuses`. */
  status?: number | string
  statusStr?: string
  effectiveStart?: string
  effectiveEnd?: string
  /** 1 if the coupon reduces the price by an amount, 2 if by a part of the price. */
  couponTypeid?: number
  denomination?: number
  discount?: number
  expdAmount?: number
  usageTime?: string
  /** The shop where the code was written off. */
  name?: string
}

/** A `code` of 0 is a success; the service's `refusedCode` is a refusal with the reason in `msg`. */
export interface CodeAnswer {
  code: number
  msg?: string
  resultInfo?: Found | null
}

/** A service that writes off codes: its requests, and the meaning of its responses. */
export interface CodeService {
  /** The text packs it uses. */
  texts: string[]
  isCoupon?: boolean
  /** The name of this service's codes, if it isn't "资格码". */
  codeName?: Text
  /** The states in which a code can be written off, if they differ from the open ones in `statuses`. */
  takes?: number[]
  refusedCode: 1 | -1
  lookUp: (code: string) => Promise<CodeAnswer>
  writeOff: (code: string) => Promise<CodeAnswer>
  mayWriteOff: () => boolean
  /** The id of the shop where the customer is. */
  shopId: () => number | '' | undefined
  /** The name of the shop, for users who may work in several. */
  shopName?: () => Promise<string | undefined>
  /** The address of the page for a valid code. */
  details: (code: string) => string
  records?: string
}

/** The states of a coupon. Open ones can be written off, and are blue. */
export const statuses: Record<string, { text: Text; isOpen?: boolean }> = {
  0: { text: ['Unused', '未使用'], isOpen: true },
  1: { text: ['WrittenOff', '已核销'] },
  2: { text: ['couponExpired', '已过期'] },
  3: { text: ['couponVoid', '已作废'] },
  4: { text: ['couponGivenOn', '转赠'], isOpen: true },
  [-1]: { text: ['couponNotTaken', '未领用'] },
}
type Kind = Pick<CodeService, 'isCoupon' | 'takes'>
/**
 * The state of a code. For an activity's code only the time of its use tells, because its `status` means something
 * else.
 */
export const statusOf = ({ isCoupon }: Kind, { status, luckTime }: Found) =>
  Number((isCoupon ? status : undefined) ?? (isKnownDate(luckTime) ? 1 : 0))
export function isOpenAt(service: Kind, found: Found) {
  const status = statusOf(service, found)
  return service.takes ? service.takes.includes(status) : !!statuses[status]?.isOpen
}
export function statusText(service: Kind, found: Found, t: Translate) {
  const known = statuses[statusOf(service, found)]
  return found.statusStr || (known ? t(...known.text) : '')
}
