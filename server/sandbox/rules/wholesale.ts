import { billsOf } from '../engine/bills'
import { parameters } from '../engine/parameters'
import { money } from '../engine/views'
import { cancelledQtyOf } from '../wholesale/changes'
import { change, inbound, order, outbound, saleReturn, shipment } from '../wholesale/kinds'
import { unitPrices } from '../wholesale/prices'
import { takenBy } from '../wholesale/progress'
import type { World } from '../world'

/** Pairs of kinds: a bill, and what it is made from. */
const kindsWithSource = [
  [shipment, order],
  [outbound, shipment],
  [saleReturn, order],
  [inbound, saleReturn],
] as const

/** The cancelled pieces of an order's line are exactly those that change orders in effect have cancelled. */
const miscounted = (world: World): string[] => {
  const inForce = billsOf(world, change).filter(
    ({ status, changeFieldId }) => status === 4 && Number(changeFieldId) === 1,
  )
  return billsOf(world, order).flatMap(({ billCode, lines }) =>
    lines.flatMap(({ id, seq, cancelQty = 0 }) => {
      const own = inForce.flatMap((bill) => bill.lines.filter(({ soDtlId }) => Number(soDtlId) === id))
      const wanted = own.reduce((sum, line) => sum + cancelledQtyOf(line), 0)
      return wanted === Number(cancelQty) ? [] : [`${billCode} line ${seq}: ${cancelQty} cancelled, not ${wanted}`]
    }),
  )
}

/** The smallest step between numbers with so many decimals: 0.01 for two. 0 where numbers aren't rounded. */
const lastDigit = (places: unknown) => (String(places ?? '') === '' ? 0 : 10 ** -Number(places))

/**
 * Finds lines whose price isn't the customer's, or whose amount doesn't match their pieces. Rounded values may be a
 * little off.
 */
const misreckoned = (world: World): string[] => {
  const { Sys0002, Sys0003 } = parameters(world)
  return [order, shipment, outbound, saleReturn, inbound].flatMap((kind) =>
    billsOf(world, kind).flatMap((bill) =>
      bill.lines.flatMap((line) => {
        const { wholePrice, retailPrice } = unitPrices(world, line.skuId, bill.currencyId)
        const listed = Number(bill.priceModeId) === 12 ? retailPrice : wholePrice
        const [price, discount, settled, amount, qty] = [
          line.orgTaxPrice,
          line.discount,
          line.orgTaxSettlementPrice,
          line.orgTaxSettlementAmount,
          line[kind.lines.qty],
        ].map(Number)
        const cent = Math.max(
          lastDigit(Sys0003),
          lastDigit(bill.setPriceDecimalPlaces),
          lastDigit(bill.setAmountDecimalPlaces),
        )
        const isOff = (is: number, wanted: number, most: number) => Math.abs(is - wanted) > most + 1e-6
        return [
          ...(isOff(price, listed, lastDigit(Sys0003)) ? [`a price of ${price} in place of ${listed}`] : []),
          ...(isOff(settled, price * discount, 2 * cent + price * lastDigit(Sys0002))
            ? [`${settled} for ${price} × ${discount}`]
            : []),
          ...(isOff(amount, settled * qty, 3 * cent * (qty + 1)) ? [`${amount} for ${qty} × ${settled}`] : []),
        ].map((fault) => `${bill.billCode} line ${line.seq}: ${fault}`)
      }),
    ),
  )
}

/** No bill passes on more than its source had, and returned goods are worth at most what was paid for them. */
export const wholesaleRules = (world: World) => (): string[] => [
  ...miscounted(world),
  ...misreckoned(world),
  ...kindsWithSource.flatMap(([kind, source]) => {
    const takenQtyOf = takenBy(world, kind)
    return billsOf(world, source).flatMap((bill) =>
      bill.lines.flatMap((line) => {
        const remainingQty =
          Number(line[source.lines.qty]) - Number(line.cancelQty ?? 0) - takenQtyOf(bill.billCode, line.seq)
        const derivedLines = billsOf(world, kind)
          .filter(({ status }) => status < 5)
          .flatMap((other) =>
            other.lines.filter(({ sbillNo, sbillSeq }) => sbillNo === bill.billCode && Number(sbillSeq) === line.seq),
          )
        const worth = money(
          derivedLines.reduce((sum, { orgTaxSettlementAmount }) => sum + Number(orgTaxSettlementAmount), 0),
        )
        const paid = money(Number(line.orgTaxSettlementAmount))
        return [
          ...(remainingQty < 0
            ? [`${bill.billCode} line ${line.seq}: ${-remainingQty} more were passed on than there were`]
            : []),
          ...(kind === saleReturn && worth > paid
            ? [`${bill.billCode} line ${line.seq}: ${worth} comes back of ${paid}`]
            : []),
        ]
      }),
    )
  }),
]
