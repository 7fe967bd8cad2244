import { batchesOf } from '../../engine/batches'
import { among, fitting, like, pageOf } from '../../engine/list'
import { owns } from '../../engine/own'
import { stock } from '../../engine/stock'
import { goodsOf, money, stockName } from '../../engine/views'
import { service } from '../../service'
import { goods } from '../../world/goods'
import { stocks } from '../../world/stocks'

export default service(['ShopTools'], {
  /** The stock of every batch, by expiry date. */
  GetAll(request) {
    const { input, world } = request
    // Transfers also bring batches to warehouses that had none of them.
    const lots = [...new Set(goods(world).batches.map(({ skuId }) => skuId))]
    const all = stocks(world).flatMap(({ id, ouId }) =>
      lots.flatMap((skuId) => batchesOf(world, skuId, id).map((batch) => ({ ...batch, ouId }))),
    )
    const rows = all.map((batch) => ({
      ...goodsOf(world, batch),
      ...batch,
      id: `${batch.stockId}/${batch.skuId}/${batch.batchNo}`,
      nowQty: stock(world).qty(batch.stockId, batch.skuId, batch),
    }))
    const found = fitting(
      rows.filter(({ nowQty, stockId }) => nowQty && owns(request, { stockId })),
      input,
      {
        id: among('id'),
        ouId: among('ouId'),
        stockId: among('stockId'),
        barCode: like('barCode'),
        productCode: like('productCode'),
        productName: like('productName'),
        batchNo: like('batchNo'),
      },
    )
    found.sort((one, other) => one.expirationDate.localeCompare(other.expirationDate))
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
  },
})
