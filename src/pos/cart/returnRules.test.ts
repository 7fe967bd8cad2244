import { expect, test } from 'vitest'
import { discountedWorth, giftsLeft, partlyDiscounted, unearnedPieces, type Now, type Sold } from './returnRules'

/** A sold line. With `back` it is ticked, and that many pieces are returned now. */
const sold = (seq: number, showQty: number, { back = 0, ...more }: Partial<Sold> & { back?: number } = {}): Sold => ({
  seq,
  skuId: seq,
  showQty,
  saleTypeID: 4,
  qty: back || showQty,
  isCheck: back > 0,
  ...more,
})
const gift = { saleTypeID: 2 }
const cap = { ...gift, activiteId: 7 }
const trousers = { activiteId: 7 }

test.each<[string, Sold[], [seq: number, pieces: number][]]>([
  [
    'what was cheaper beside trousers goes with them',
    [sold(1, 1, { ...trousers, back: 1 }), sold(2, 1, cap)],
    [[2, 1]],
  ],
  ['and stays as long as others of the promotion do', [sold(1, 2, { ...trousers, back: 1 }), sold(2, 2, cap)], []],
  [
    'unless the promotion allows one for each',
    [sold(1, 2, { ...trousers, swapProductQty: 2, back: 1 }), sold(2, 2, cap)],
    [[2, 1]],
  ],
  [
    'those that came back earlier have earned nothing',
    [sold(1, 1, { ...trousers, rejQty: 1, qty: 0 }), sold(2, 1, { ...trousers, back: 1 }), sold(3, 1, cap)],
    [[3, 1]],
  ],
  [
    "other goods don't touch it",
    [sold(1, 1, { ...trousers, rejQty: 1, qty: 0 }), sold(2, 1, cap), sold(3, 1, { back: 1 })],
    [],
  ],
  [
    'socks that came with each pair go with theirs, less those that are ticked',
    [sold(1, 3, { back: 2 }), sold(2, 3, { ...gift, presentFromSeq: 1, back: 1 }), sold(3, 1)],
    [[2, 1]],
  ],
  ['what a coupon gave stays', [sold(1, 1, { back: 1 }), sold(2, 1, { ...gift, giftCouponCode: 'G' })], []],
])('gifts and cheaper goods that must be returned, too: %s', (_case, lines, expected) => {
  expect([...unearnedPieces(lines)]).toEqual(expected)
})

const bottle = { ...gift, giftCouponCode: 'G' }
const now = (qty: number, more: Partial<Now> = {}): Now => ({ qty, saleTypeID: 5, retailPrice: 100, ...more })

test.each<[string, Now[], Sold[], number]>([
  ['an ordinary sale has its gift', [now(1)], [], 1],
  ['a gift that was kept is given', [now(-1)], [sold(1, 2), sold(2, 1, bottle)], 0],
  [
    'also at the next return, and in an exchange',
    [now(-1), now(1)],
    [sold(1, 2, { rejQty: 1 }), sold(2, 1, bottle)],
    0,
  ],
  ['one that comes back may be replaced', [now(-1, bottle)], [sold(1, 2), sold(2, 1, bottle)], 1],
  ['once', [now(-1, bottle), now(1, bottle)], [sold(1, 2), sold(2, 1, bottle)], 0],
  ['and not later', [now(-1)], [sold(1, 2), sold(2, 1, { ...bottle, rejQty: 1 })], 0],
  ['not for somebody who keeps nothing', [now(-1), now(-1, bottle)], [sold(1, 1), sold(2, 1, bottle)], 0],
])('gifts that a coupon still gives after a return: %s', (_case, lines, order, expected) => {
  expect(giftsLeft({ couponCode: 'G', giftQty: 1 }, lines, order)).toBe(expected)
})

const back = (retailPrice: number, qty = -1, sourceSeq = 1) => now(qty, { retailPrice, sourceBillNo: 'XS1', sourceSeq })

test.each<[string, Now[], Sold[], number]>([
  ['what came back', [back(159), now(1, { retailPrice: 1000 })], [sold(1, 1, { couponDiscount: 0.9 })], 159],
  ['less what is kept of it', [back(100, -3), back(100, 2)], [sold(1, 3)], 100],
  ['as far as the coupon held for it', [back(1000)], [sold(1, 1, { couponDiscount: 0.9841 })], 159],
  ['nothing, where it never held', [back(1000)], [sold(1, 1, { couponDiscount: 1 })], 0],
])('after a return, a discount coupon applies again to a limited worth: %s', (_case, lines, order, expected) => {
  expect(discountedWorth(0.9, lines, order)).toBeCloseTo(expected)
  expect(partlyDiscounted(0.9, 1000, 159)).toBe(0.9841)
})
