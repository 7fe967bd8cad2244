import { among, fitting, like, pageOf } from '../engine/list'
import { money, stockName } from '../engine/views'
import type { Method } from '../service'
import { batchStock, warnings } from './batchStock'

/** Each batch in stock, as the batch page lists it. */
export const batchList: Method = (request) => {
  const { input, world } = request
  const all = batchStock(request)
  const warning = warnings.find(({ billNo }) => billNo === Number(input.id))
  const found = fitting(warning ? warning.findRows(all) : all, input, {
    ...(!warning && { id: among('id') }),
    ouId: among('ouId'),
    stockId: among('stockId'),
    barCode: like('barCode'),
    productCode: like('productCode'),
    productName: like('productName'),
    batchNo: like('batchNo'),
  })
  return pageOf(found, input, (row) => ({
    ...row,
    stockName: stockName(world, row.stockId),
    image: `goods/${row.productId}`,
    productDate: row.productionDate.slice(0, 10),
    expirationDate: row.expirationDate.slice(0, 10),
    validDays: Math.ceil((Date.parse(row.expirationDate) - Date.now()) / 86_400_000),
    availableQty: row.nowQty,
    occupyQty: 0,
    // The value is at retail prices, since costs are not for everybody.
    nowPrice: money(row.nowQty * row.retailPrice),
  }))
}
