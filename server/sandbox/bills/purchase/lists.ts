import type { Bill } from '../../engine/kind'
import { among, fitting, from, like, newestFirst, pageOf, until, type Rule } from '../../engine/list'
import { ownBills } from '../../engine/ownership'
import type { Method } from '../../service'
import { purchaseOrder, receivedOf, returnOrder } from './kinds'
import { purchaseBillsFrom, openQtyOf, type PurchaseKind } from './progress'
import { dates, header, totalsOfAll } from './views'

/** The filters that all lists of purchase bills share. */
const rules: Record<string, Rule<Bill>> = {
  billCode: like('billCode'),
  purchaseOuId: among('purchaseOuId'),
  supplierId: among('supplierId'),
  stockOuId: among('stockOuId'),
  stockId: among('stockId'),
  inStockId: among('stockId'),
  createdTimeStart: from('createdTime'),
  createdTimeEnd: until('createdTime'),
  billTimeStart: from('billDate'),
  billTimeEnd: until('billDate'),
}

/** A number below 0 means any value, and a missing number means 0. */
const isOfMode = (bill: Bill, field: string, asked: unknown) =>
  Number(asked ?? 0) < 0 || Number(bill[field]) === Number(asked ?? 0)

/** The list of a kind's bills, with their totals. */
export const listOf =
  (kind: PurchaseKind): Method =>
  (request) => {
    const { input, world } = request
    const day = 'arrivalDate' in kind.header ? 'arrivalDate' : 'deliveryDate'
    const rows = fitting(ownBills(request, kind), input, {
      ...rules,
      manualCode: like('manualCode'),
      sbillNo: like('sourceBillNo'),
      anyBillCode: (bill, codes) =>
        String(codes)
          .split(',')
          .some((code) => bill.billCode.includes(code)),
      deptIds: among('deptId'),
      modifiedBy: among('createrId'),
      createdBy: among('createdBy'),
      status: among('status'),
      purchaseTypeIds: among('purchaseTypeId'),
      billTypeList: among('billType'),
      billTypes: among('billType'),
      checkTimeStart: from('auditTime'),
      checkTimeEnd: until('auditTime'),
      deliveryTimeStart: from(day),
      deliveryTimeEnd: until(day),
      businessStatus: (bill, asked) =>
        [asked]
          .flat()
          .map(Number)
          .includes(kind.next?.().some((next) => purchaseBillsFrom(world, next, bill).length) ? 1 : 0),
    })
    const listed =
      kind === returnOrder ? rows.filter((bill) => isOfMode(bill, 'returnTypeId', input.returnTypeId)) : rows
    return {
      pagedResultDtoList: pageOf(newestFirst(listed), input, (bill) => ({
        ...header(world, bill),
        // Orders also show how many pieces have come into stock.
        ...(kind === purchaseOrder && {
          ...dates(bill),
          inQty: bill.lines.reduce((sum, line) => sum + receivedOf(world, line), 0),
        }),
      })),
      totalDto: totalsOfAll(listed),
    }
  }

/** The bills of a kind from which bills of another kind can still be made. */
export const sourcesFor =
  (kind: PurchaseKind, targetKind: PurchaseKind): Method =>
  (request) => {
    const { input, world } = request
    const openBills = ownBills(request, kind).filter(
      (bill) => bill.status === 4 && bill.lines.some((line) => openQtyOf(world, targetKind, line) > 0),
    )
    const mode =
      (field: string): Rule<Bill> =>
      (bill, asked) =>
        isOfMode(bill, field, asked)
    const candidates =
      targetKind === returnOrder
        ? openBills.filter((bill) => isOfMode(bill, 'taxComputationModeId', input.taxComputationModeId))
        : openBills
    const rows = fitting(candidates, input, {
      ...rules,
      financeOuId: among('financeOuId'),
      billType: among('billType'),
      currencyId: among('currencyId'),
      priceModeId: among('priceModeId'),
      purchaseTypeId: among('purchaseTypeId'),
      deliveryTimeStart: from('deliveryDate'),
      deliveryTimeEnd: until('deliveryDate'),
      amountComputationModeId: mode('amountComputationModeId'),
      taxComputationModeId: mode('taxComputationModeId'),
    })
    return pageOf(newestFirst(rows), input, (bill) => ({
      ...header(world, bill),
      surplusQty: bill.lines.reduce((sum, line) => sum + Math.max(openQtyOf(world, targetKind, line), 0), 0),
    }))
  }
