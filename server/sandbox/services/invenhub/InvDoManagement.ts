import { stock } from '../../engine/stock'
import { goodsOf } from '../../engine/views'
import { rowsOf } from '../../engine/lines'
import { service } from '../../service'

export default service({
  /** What a wholesale bill wants beyond the stock. */
  CheckStock({ input, world }) {
    return [...rowsOf(input.createProducts), ...rowsOf(input.editProducts)].flatMap((row) => {
      const sku = goodsOf(world, { skuId: Number(row.skuId) })
      const qty = Number(row.deliveryQty ?? row.outQty ?? row.qty ?? 0)
      const invQty = stock(world).qty(Number(input.stockId), sku.skuId, row.batchNo ? { batchNo: row.batchNo } : {})
      return qty > invQty ? [{ ...row, ...sku, batchNo: row.batchNo ?? '', qty, invQty, differenceQty: qty - invQty }] : []
    })
  },
})
