import { billsOf } from '../engine/bills'
import type { Bill, Line } from '../engine/kind'
import { refuse } from '../service'
import type { World } from '../world'
import { catalogue } from '../world/catalogue'
import { setListPrice, blankPrices, recalculateForQty } from './prices'
import type { SaleKind } from './progress'

/** The amount of so many pieces of a line. */
function worthOf(line: Line, qtyKey: string, qty: number) {
  const pieces = Number(line[qtyKey])
  const amount = Number(line.orgTaxSettlementAmount) || Number(line.orgTaxSettlementPrice) * pieces
  return pieces ? (amount / pieces) * qty : 0
}

/** The line from which another one was made, with its bill. */
function soldOf(world: World, { sbillNo, sbillSeq }: Line, kind: SaleKind) {
  const source = kind.source?.()
  const bill = source && sbillNo ? billsOf(world, source).find(({ billCode }) => billCode === sbillNo) : undefined
  const line = bill?.lines.find(({ seq }) => seq === Number(sbillSeq))
  return bill && line ? { bill, line, qty: Number(line[source!.lines.qty]) } : undefined
}

/** Replaces the prices in a customer's request by those of the customer's price list, or those agreed on earlier. */
export function priceAsListed(world: World, bill: Bill, linesBefore: Line[], kind: SaleKind) {
  const { qty } = kind.lines
  for (const line of bill.lines) {
    const lineBefore = linesBefore.find(({ id }) => id === line.id)
    const priceSource = lineBefore ? { line: lineBefore, qty: lineBefore[qty] } : soldOf(world, line, kind)
    if (!priceSource) {
      if (!setListPrice(world, bill, line, kind).orgTaxPrice)
        refuse(`${catalogue(world).sku(line.skuId).productName} 没有设置价格，不能录入`)
      continue
    }
    for (const field of Object.keys(blankPrices)) line[field] = priceSource.line[field]
    if (line[qty] !== priceSource.qty) recalculateForQty(world, bill, line, kind, line[qty])
  }
}

/** Returned goods are worth at most what was paid for them, and must come from the customer who bought them. */
export function checkWorth(world: World, bill: Bill, kind: SaleKind) {
  if (!kind.isReturn) return
  const source = kind.source!()
  for (const line of bill.lines) {
    const qty = Number(line[kind.lines.qty])
    const sold = soldOf(world, line, kind)
    if (!sold || !qty) continue
    if (Number(sold.bill.customerId) !== Number(bill.customerId)) refuse(`来源单${sold.bill.billCode}不是该客户的单据`)
    const paid = worthOf(sold.line, source.lines.qty, qty)
    // For a part of a line the price is rounded to the cent.
    const rounding = qty === sold.qty ? 0.001 : 0.005 * qty + 0.005
    if (worthOf(line, kind.lines.qty, qty) > paid + rounding)
      refuse(`退货金额不能大于来源单${sold.bill.billCode}的成交金额${paid.toFixed(2)}`)
  }
}
