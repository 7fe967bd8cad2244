import type { Text, Translate } from '@/api'

/** What a service has found behind a code: the prize of an activity, or a coupon. */
export interface Found {
  /** Of an activity's code. */
  luckCode?: string
  activeName?: string
  prizeName?: string
  memberName?: string
  headerPic?: string
  /** When it was written off; empty before that. */
  luckTime?: string | null

  couponCode?: string
  couponName?: string
  /** One of `statuses`. */
  status?: number | string
  statusStr?: string
  effectiveStart?: string
  effectiveEnd?: string
  /** 1 takes an amount off, 2 a part of the price. */
  couponTypeid?: number
  denomination?: number
  discount?: number
  expdAmount?: number
  usageTime?: string
  /** Where it was written off. */
  name?: string
}

/** 0 accepts, one other number refuses in the words of `msg`. */
export interface CodeAnswer {
  code: number
  msg?: string
  resultInfo?: Found | null
}

/** One way to write off codes: which service is asked, and what its answers mean. */
export interface CodeService {
  /** The packs with its texts. */
  texts: string[]
  isCoupon?: boolean
  /** What its codes are called, where that isn't "资格码". */
  codeName?: Text
  /** How a code must stand to be written off; else as `statuses` say. */
  takes?: number[]
  refusedCode: 1 | -1
  lookUp: (code: string) => Promise<CodeAnswer>
  writeOff: (code: string) => Promise<CodeAnswer>
  mayWriteOff: () => boolean
  /** Where the customer stands. */
  shopId: () => number | '' | undefined
  /** Its name, for who may stand in another one. */
  shopName?: () => Promise<string | undefined>
  /** Where a code that counts is looked at. */
  details: (code: string) => string
  records?: string
}

/** How a coupon stands. Blue can still be written off. */
export const statuses: Record<string, { text: Text; isOpen?: boolean }> = {
  0: { text: ['Unused', '未使用'], isOpen: true },
  1: { text: ['WrittenOff', '已核销'] },
  2: { text: ['couponExpired', '已过期'] },
  3: { text: ['couponVoid', '已作废'] },
  4: { text: ['couponGivenOn', '转赠'], isOpen: true },
  [-1]: { text: ['couponNotTaken', '未领用'] },
}
/** An activity's code says only when it was used. */
export const statusOf = ({ status, luckTime }: Found) => Number(status ?? (luckTime ? 1 : 0))
export const isOpenAt = ({ takes }: Pick<CodeService, 'takes'>, found: Found) =>
  takes ? takes.includes(statusOf(found)) : !!statuses[statusOf(found)]?.isOpen
export const statusText = (found: Found, t: Translate) =>
  found.statusStr || (statuses[statusOf(found)] ? t(...statuses[statusOf(found)].text) : '')
