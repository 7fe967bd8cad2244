import { codes, operation } from './operation'

/**
 * Rules that the till relies on, and that aren't agreed on with the member system yet. Only the sandbox has answered these.
 *
 * - Reservations on cards and accounts don't end by themselves: the till frees each that its order doesn't use.
 * - Points that were reserved alone, without an answer, can't be freed: `ReleaseCouponByMember` frees coupons, with the points
 *   that were reserved beside them. The others stay until the member system ends their reservation by itself.
 * - A coupon without terms has `expdImited` 0, or neither a least sum nor a least number of pieces. Else good coupons are refused.
 * - A coupon that begins on a later day can't be reserved. Else it pays too early.
 * - `searchMember` finds the member of a sold order by card and date alone. Else its goods come back without the member.
 */

/**
 * Frees reservations on gift cards by their codes. A reservation without an answer has no code, so `giftcardCode` frees
 * all that this shop has reserved on that card. If a service doesn't know this field, such a reservation stays.
 */
export const ReleaseOccupy = operation('ReleaseOccupy', {
  body: (respondCodes: string[], giftcardCode?: string) => {
    const { groupCode, ouCode, shopCode } = codes()
    return { groupCode, ouCode, channelCode: shopCode, respondCodes, ...(giftcardCode && { giftcardCode }) }
  },
  closed: {} as unknown,
  log: 'refusals',
})
