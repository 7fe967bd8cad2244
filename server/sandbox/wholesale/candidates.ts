import { ownBills } from '../engine/ownership'
import type { Bill, Line } from '../engine/kind'
import { among, fitting, from, newestFirst, pageOf, until, type Rule } from '../engine/list'
import type { Fields, Method, Request } from '../service'
import { change, saleReturn, shipment } from './kinds'
import { lineOf, rowOf } from './methods'
import { openQtyFor, type SaleKind } from './progress'

/** A change order may cancel what could still be shipped. */
const takerOf = (kind: SaleKind) => (kind === change ? shipment : kind)

const rules: Record<string, Rule<Bill>> = {
  saleOuId: among('saleOuId'),
  stockOuId: among('stockOuId'),
  customerId: among('customerId'),
  stockId: among('stockId'),
  saleTypeId: among('saleTypeId'),
  currencyId: among('currencyId'),
  taxComputationModeId: among('taxComputationModeId'),
  amountComputationModeId: among('amountComputationModeId'),
  financeClassIdList: among('financeClassId'),
  billDateStart: from('createdTime'),
  billDateEnd: until('createdTime'),
  billCodeList: among('billCode'),
  billCode: among('billCode'),
  billCode1: (bill, code) => bill.billCode.includes(String(code).trim()),
}

/** The bills from which a kind may still take something. */
function findOpenBills(kind: SaleKind, request: Request) {
  const { input, world } = request
  const taker = takerOf(kind)
  const source = taker.source!()
  const left = openQtyFor(world, taker)
  const inEffect = ownBills(request, source).filter((bill) => bill.status === 4)
  const found = newestFirst(fitting(inEffect, input, rules))
  return { source, left, bills: found.filter((bill) => bill.lines.some((line) => left(bill, line) > 0)) }
}

export const candidates = (kind: SaleKind): Record<'GetSourceList' | 'GetSourceDtlList', Method> => ({
  GetSourceList(request) {
    const { source, left, bills } = findOpenBills(kind, request)
    const qty = (bill: Bill) => bill.lines.reduce((sum, line) => sum + Math.max(left(bill, line), 0), 0)
    return pageOf(bills, request.input, (bill) => ({ ...rowOf(request.world, source, bill), qty: qty(bill) }))
  },
  GetSourceDtlList(request) {
    const { source, left, bills } = findOpenBills(kind, request)
    const rows = bills.flatMap((bill) =>
      bill.lines.filter((line) => left(bill, line) > 0).map((line): [Bill, Line] => [bill, line]),
    )
    return pageOf(rows, request.input, ([bill, line]): Fields => {
      const { billCode, billDate, customerName, saleTypeId, currencyId, amountComputationModeId, financeClassId } = bill
      const openQty = left(bill, line)
      return {
        ...lineOf(request.world, source, bill)(line),
        billCode,
        billDate,
        customerName,
        saleTypeId,
        currencyId,
        amountComputationModeId,
        financeClassId,
        // A return is made of what has left, and not of what is still to be delivered.
        ...(kind !== saleReturn && { surplusQty: openQty }),
        canDeliveryQty: openQty,
      }
    })
  },
})
