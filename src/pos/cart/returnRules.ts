/**
 * Works out what a return is worth, given all that the customer keeps of the sold order. The cart, the checks and the
 * sandbox share this file, so it imports nothing.
 */

const gift = 2

/** The fields of a sold order's line that say how it and other lines depend on each other. */
export interface Sold {
  seq: number
  skuId?: unknown
  saleTypeID: number
  /** Pieces that were sold; 0 or less for a line that was returned in that order. */
  showQty: number
  /** Pieces that earlier returns have taken back. */
  rejQty?: number
  /** Pieces that are returned now, if the line is ticked. */
  qty: number
  isCheck?: boolean
  presentFromSeq?: number
  activiteId?: number
  activiteTypeId?: number
  activiteId1?: number
  activiteTypeId1?: number
  giftCouponCode?: string
  /** How many pieces could be bought cheaper with the sold ones. */
  swapProductQty?: number
  /** The part of the price that was left by the discount coupon. */
  couponDiscount?: number
}

/** A line of the order that is being made. One with a `sourceBillNo` comes back, or stays with the customer. */
export interface Now {
  qty: number
  saleTypeID: number
  retailPrice: number
  sourceBillNo?: string
  sourceSeq?: unknown
  giftCouponCode?: string
}

const sum = <Row>(rows: Row[], of: (row: Row) => number) => rows.reduce((total, row) => total + of(row), 0)
const isGift = ({ saleTypeID }: Pick<Sold, 'saleTypeID'>) => saleTypeID === gift
const soldOf = ({ showQty }: Sold) => Math.max(0, Number(showQty))
const goneOf = ({ rejQty }: Sold) => Math.abs(Number(rejQty) || 0)

/** Pieces that stay with the customer. */
export const staysOf = (line: Sold) => Math.max(0, soldOf(line) - goneOf(line) - (line.isCheck ? line.qty : 0))

/** Promotions of two kinds may share a number. */
const promotionsOf = ({ activiteId, activiteTypeId, activiteId1, activiteTypeId1 }: Sold) => [
  ...(activiteId ? [`${activiteTypeId ?? ''}/${activiteId}`] : []),
  ...(activiteId1 ? [`${activiteTypeId1 ?? ''}/${activiteId1}`] : []),
]
const shares = (one: Sold, other: Sold) => promotionsOf(one).some((id) => promotionsOf(other).includes(id))

/** Finds a gift's group: the gifts that the same goods allow. */
function groupOf(line: Sold, goods: Sold[]) {
  // A coupon's gifts aren't earned by other goods: the coupon is used up for them.
  if (!isGift(line) || line.giftCouponCode) return undefined
  if (promotionsOf(line).length) {
    const earners = goods.filter((other) => shares(line, other))
    return { key: `promotion ${earners.map(({ seq }) => seq).join()}`, earners, perPiece: false }
  }
  const earners = goods.filter(({ seq }) => seq === line.presentFromSeq)
  return earners.length ? { key: `${line.presentFromSeq}/${line.skuId}`, earners, perPiece: true } : undefined
}

/**
 * Gifts, and goods that were cheaper beside others, must be returned with the goods that earned them. Returns how many
 * more pieces of each line must be returned, by its `seq`.
 */
export function unearnedPieces(lines: Sold[]): Map<number, number> {
  const goods = lines.filter((line) => !isGift(line))
  const groups = new Map<string, { gifts: Sold[]; earners: Sold[]; perPiece: boolean }>()
  for (const line of lines) {
    const group = groupOf(line, goods)
    if (!group) continue
    const { key, earners, perPiece } = group
    const known = groups.get(key) ?? { gifts: [], earners, perPiece }
    groups.set(key, { ...known, gifts: [...known.gifts, line] })
  }
  const unearnedBySeq = new Map<number, number>()
  for (const { gifts, earners, perPiece } of groups.values()) {
    // Nothing that earned these gifts comes back now. Earlier returns are settled: another size may have taken their place.
    if (earners.length && !earners.some(({ isCheck }) => isCheck)) continue
    const stayingQty = sum(earners, staysOf)
    // If a promotion doesn't say how many it allows, they may stay as long as any goods that earned them do.
    const most = perPiece ? sum(gifts, soldOf) : Math.max(0, ...earners.map((line) => Number(line.swapProductQty) || 0))
    let allowed = stayingQty ? (most ? Math.ceil((most * stayingQty) / sum(earners, soldOf)) : Infinity) : 0
    for (const line of gifts) {
      const kept = Math.min(staysOf(line), allowed)
      allowed -= kept
      if (staysOf(line) > kept) unearnedBySeq.set(line.seq, staysOf(line) - kept)
    }
  }
  return unearnedBySeq
}

/**
 * How many gifts a coupon can still give for this order. Gifts that it gave with the sold order count, even if they
 * were returned later. Only a gift that is returned now may be replaced.
 */
export function giftsLeft(
  { couponCode, giftQty }: { couponCode: string; giftQty?: unknown },
  currentLines: Pick<Now, 'qty' | 'saleTypeID' | 'giftCouponCode'>[],
  soldLines: Sold[] = [],
) {
  const isOwn = ({ giftCouponCode }: { giftCouponCode?: string }) => giftCouponCode === couponCode
  const goods = sum(soldLines, (line) => (isGift(line) ? 0 : soldOf(line) - goneOf(line)))
  // A customer who returns everything gets no other gift.
  if (soldLines.length && goods + sum(currentLines, (line) => (isGift(line) ? 0 : line.qty)) <= 0) return 0
  return (
    (Number(giftQty) || 1) - sum(soldLines.filter(isOwn), soldOf) - sum(currentLines.filter(isOwn), ({ qty }) => qty)
  )
}

/**
 * The regular value of the new goods to which the order's discount coupon applies again: that of the returned goods, as
 * far as the coupon applied to them.
 */
export function discountedWorth(discount: number, currentLines: Now[], soldLines: Sold[]) {
  const covered = (line: Now) => {
    const part = Number(soldLines.find(({ seq }) => seq === Number(line.sourceSeq))?.couponDiscount)
    return part && discount < 1 ? Math.min(1, Math.max(0, (1 - part) / (1 - discount))) : 1
  }
  const returnedOrKeptLines = currentLines.filter((line) => line.sourceBillNo && !isGift(line))
  return Math.max(0, -sum(returnedOrKeptLines, (line) => line.retailPrice * line.qty * covered(line)))
}

/** The part of a price that remains when a discount applies to only part of its value. */
export const partlyDiscounted = (discount: number, worth: number, covered: number) =>
  covered >= worth ? discount : Number((1 - ((1 - discount) * covered) / worth).toFixed(10))
