import { subtract, multiply } from '@/common/posArithmetic'
import { toast } from '@/platform'
import { useTillTexts } from '../counter/texts'
import type { CartLine } from '../sale/sale'

type Gift = Pick<CartLine, 'productName' | 'qty'>
export const giftNames = (gifts: Gift[]) => gifts.map(({ productName, qty }) => `${productName} × ${qty}`).join('、')

/** Tells the cashier which gifts have left the order: they may be in the customer's bag. */
export function askGiftsBack(gone: Gift[]) {
  const given = gone.filter(({ qty }) => qty > 0)
  if (given.length) toast(useTillTexts()('surplusGifts', '请收回赠品：{0}', giftNames(given)))
}

/** Removes gifts if fewer pieces earn them, beginning with those that were added last. */
export function withoutSurplusGifts(lines: CartLine[]): CartLine[] {
  if (!lines.some((line) => line.giftPerUnit)) return lines
  const remainingByGift = new Map<string, number>()
  const removedGifts: Gift[] = []
  const keptLines = lines.flatMap((line) => {
    // For returned gifts the quantity was settled when they were chosen.
    const main = !!line.giftPerUnit && !line.sourceBillNo && lines.find((other) => other.seq === line.presentFromSeq)
    if (!main) return [line]
    const key = `${main.seq}/${line.skuId}`
    const allowed = remainingByGift.get(key) ?? multiply(Number(line.giftPerUnit), Math.abs(main.qty))
    const qty = Math.min(Math.abs(line.qty), allowed)
    remainingByGift.set(key, subtract(allowed, qty))
    if (qty === Math.abs(line.qty)) return [line]
    removedGifts.push({ ...line, qty: subtract(line.qty, qty) })
    return qty > 0
      ? [{ ...line, qty: line.qty < 0 ? -qty : qty, sdPosOrderUniqueDto: line.sdPosOrderUniqueDto.slice(0, qty) }]
      : []
  })
  askGiftsBack(removedGifts)
  return keptLines
}
