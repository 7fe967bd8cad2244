import { codes, operation } from './operation'

/**
 * Rules that the till relies on, and that aren't agreed on with the member system yet. Only the sandbox has answered these.
 *
 * - Reservations on cards and accounts don't end by themselves: the till frees each that its order doesn't use.
 * - Points that were reserved alone, without an answer, can't be freed: `ReleaseCouponByMember` frees coupons, with the points
 *   that were reserved beside them. The others stay until the member system ends their reservation by itself.
 * - `searchMember` finds the member of a sold order by card and date alone. Else its goods come back without the member.
 */

/**
 * Frees reservations on gift cards by their codes, or by `giftcardCode` all that this shop has on a card whose reservation
 * was never answered. Where that field isn't known, such a reservation stays.
 */
export const ReleaseOccupy = operation('ReleaseOccupy', {
  body: (respondCodes: string[], giftcardCode?: string) => {
    const { groupCode, ouCode, shopCode } = codes()
    return { groupCode, ouCode, channelCode: shopCode, respondCodes, ...(giftcardCode && { giftcardCode }) }
  },
  closed: {} as unknown,
  log: 'refusals',
})
