import { subtract, multiply } from '@/common/posArithmetic'
import type { CartLine } from '../sale/sale'

/** Fewer pieces earn fewer gifts: those that came last go first. */
export function withoutSurplusGifts(lines: CartLine[]): CartLine[] {
  if (!lines.some((line) => line.giftPerUnit)) return lines
  const left = new Map<string, number>()
  return lines.flatMap((line) => {
    // How many come back was said when they were chosen.
    const main = !!line.giftPerUnit && !line.sourceBillNo && lines.find((other) => other.seq === line.presentFromSeq)
    if (!main) return [line]
    const key = `${main.seq}/${line.skuId}`
    const allowed = left.get(key) ?? multiply(Number(line.giftPerUnit), Math.abs(main.qty))
    const qty = Math.min(Math.abs(line.qty), allowed)
    left.set(key, subtract(allowed, qty))
    if (qty === Math.abs(line.qty)) return [line]
    return qty > 0
      ? [{ ...line, qty: line.qty < 0 ? -qty : qty, sdPosOrderUniqueDto: line.sdPosOrderUniqueDto.slice(0, qty) }]
      : []
  })
}
