import { batchesOf } from '../../engine/batches'
import { ofStock } from '../../inventory/requestedStocks'
import { service } from '../../service'

export default service(ofStock('ShopTools', 'MPOS', 'WholesaleApp'), {
  GetBatchNo: ({ input, world }) =>
    batchesOf(world, input.skuId, input.stockId).find((batch) => batch.batchNo === input.batchNo) ?? null,
})
