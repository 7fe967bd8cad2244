import { AMONTDECIMAL } from '@/common'
import { add, subtract, multiply } from '@/common/posArithmetic'
import { DigitalTypeParameters } from '../counter/parameters'
import type { Batch } from '../stock/batches'
import { roundOrderAmount } from './price'
import { worthOf } from './refundWorth'
import { type CartLine, cart } from '../sale/sale'
import { sale } from '../sale/state'

/** Lines as single goods: a package is replaced by its components, or left out if `withComponents` is false. */
export function splitCommodityBySku(lines: CartLine[], withComponents = true): CartLine[] {
  let seq = Math.max(0, ...lines.map((line) => line.seq))
  return lines.flatMap((line) => {
    if (!line.packageId || !line.packageProductCollectionList?.length) return line.skuId ? [line] : []
    if (!withComponents) return []
    const { packageId, seq: packageSeq, employeeId, employeeName } = line
    return line.packageProductCollectionList.map((part) => ({
      ...part,
      seq: ++seq,
      packageId,
      packageSeq,
      employeeId,
      employeeName,
    }))
  })
}

/** Pieces of a SKU in the cart, those in packages among them. */
export const qtyInCart = (lines: CartLine[], fits: (line: CartLine) => boolean) =>
  splitCommodityBySku(lines).reduce((sum, line) => (fits(line) ? add(sum, line.qty) : sum), 0)

/** The pieces of a batch that the cart leaves free. The lines in `except` don't count. */
export const freeOf = (
  { skuId, batchNo, availableQty }: Pick<Batch, 'skuId' | 'batchNo' | 'availableQty'>,
  except: CartLine[] = [],
) =>
  subtract(
    availableQty,
    qtyInCart(
      cart().filter((line) => !except.includes(line)),
      (other) => other.skuId === skuId && other.batchNo === batchNo,
    ),
  )

/** The value of what is sold, and of what is returned from a known order; undefined if nothing is returned. */
export function worthOfCart(lines: CartLine[]) {
  const source = sale.returnGoodsDatas
  return source && lines.some(({ qty }) => qty < 0)
    ? worthOf(
        source,
        splitCommodityBySku(lines).filter((line) => !line.exchangeNotSatisfied),
      )
    : undefined
}

export interface Totals {
  totalQuantity: number
  /** At the retail price. */
  totalSum: number | string
  payamount: number | string
  preferentialAmount: string
}

export function totalsOf(lines: CartLine[]): Totals {
  let [totalQuantity, retail, due] = [0, 0, 0]
  for (const line of splitCommodityBySku(lines)) {
    if (line.exchangeNotSatisfied) continue
    totalQuantity = add(totalQuantity, line.qty)
    retail = add(retail, multiply(line.retailPrice, line.qty))
    due = add(due, line.payamount)
  }
  const worth = worthOfCart(lines)
  const totalSum = roundOrderAmount(retail)
  // The rest of a sold order keeps its cents, even if the shop rounds differently by now.
  const payamount = worth ? subtract(worth.sold, worth.returned) : roundOrderAmount(due)
  return {
    totalQuantity,
    totalSum,
    payamount,
    preferentialAmount: AMONTDECIMAL(subtract(Number(totalSum), Number(payamount)), DigitalTypeParameters('SD0027')),
  }
}
