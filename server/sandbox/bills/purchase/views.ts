import { statusNames, type Bill, type Line } from '../../engine/kind'
import { goodsOf, stockName, total } from '../../engine/views'
import { paged, type Fields } from '../../service'
import type { World } from '../../world'
import { companyName } from '../../world/organisations'
import { suppliers } from '../../world/suppliers'
import { itemOf } from '../../masterData/dataDictionary'
import { shownPrices } from './prices'

export const totals = ({ lines }: Pick<Bill, 'lines'>) => ({
  qty: total(lines, 'qty'),
  orgTaxSettlementAmount: total(lines, 'orgTaxSettlementAmount'),
  taxAmount: total(lines, 'orgTaxAmount'),
})

/** The totals of several bills, in the retailer's currency. */
export const totalsOfAll = (bills: Bill[]) => {
  const lines = bills.flatMap((bill) => bill.lines)
  return {
    qty: total(lines, 'qty'),
    orgTaxSettlementAmount: total(lines, 'taxSettlementAmount'),
    taxAmount: total(lines, 'taxAmount'),
  }
}

/** A bill without its lines. */
export function header(world: World, bill: Bill) {
  const { lines: _lines, moved: _moved, sourceBillNo, ...fields } = bill
  return {
    ...fields,
    ...totals(bill),
    // An arrival has no source in its header; only its lines refer to orders.
    ...(!('arrivalDate' in bill) && { sourceBillNo }),
    statusName: statusNames[bill.status],
    stockName: stockName(world, bill.stockId),
    supplierName: suppliers(world).find(({ id }) => id === Number(bill.supplierId))?.contactName ?? '',
    purchaseOuName: companyName(bill.purchaseOuId),
    stockOuName: companyName(bill.stockOuId),
    billTypeName: itemOf('SCM_BillType', bill.billType)?.itemName ?? '',
  }
}

/** When an order took effect, and the days until its delivery. */
export const dates = (bill: Bill) => ({
  checkTime: bill.status === 4 ? (bill.auditTime ?? bill.modifiedTime) : '3000-12-31T00:00:00',
  deliveryDate: bill.deliveryDate || '3000-12-31T00:00:00',
  deliveryDay: bill.deliveryDate ? Math.ceil((Date.parse(bill.deliveryDate) - Date.now()) / 86_400_000) : 0,
})

const skuRow = (world: World, bill: Bill) => (line: Line) => {
  const goods = goodsOf(world, line)
  return {
    ...shownPrices(bill, line),
    id: line.id,
    skuId: line.skuId,
    barCode: goods.barCode,
    colorName: goods.colorName,
    sizeName: goods.size,
    qty: line.qty,
    batchNo: line.batchNo,
    validDays: goods.validDays,
    arrivalOrderDtlId: line.sourceDtlId,
    returnOrderDtlId: line.sourceDtlId,
    productUniqueCode: line.codes.map((code: Fields) => code.productUniqueCode),
  }
}

/** Lines by product, in the order in which the products were added. */
function productRows(world: World, bill: Bill, searchText = '') {
  const linesByProduct = new Map<number, Line[]>()
  for (const line of bill.lines) {
    const { productId, productCode, productName } = goodsOf(world, line)
    if (!`${productCode} ${productName}`.includes(searchText)) continue
    linesByProduct.set(productId, [...(linesByProduct.get(productId) ?? []), line])
  }
  return [...linesByProduct.values()].map((lines) => {
    const { productId, productCode, productName, uniqueMgt, lotMgt } = goodsOf(world, lines[0])
    return {
      productId,
      productCode,
      productName,
      qty: total(lines, 'qty'),
      isUnique: uniqueMgt,
      lotMgt,
      batchNo: lines.every((line) => line.batchNo) ? lines[0].batchNo : '',
      skuDtl: lines.map(skuRow(world, bill)),
    }
  })
}

/** One page of products, with the totals of the whole bill. */
export function linePage(world: World, bill: Bill, input: Fields, extraFields: Fields, countsSizes = false) {
  const products = productRows(world, bill, input.productCodeOrName)
  const { items } = paged(products, input)
  const totalCount = countsSizes ? products.flatMap(({ skuDtl }) => skuDtl).length : products.length
  const sums = totals(bill)
  return { totalCount, items: totalCount ? [{ productDtl: items, ...sums, sum: sums.qty, ...extraFields }] : [] }
}
