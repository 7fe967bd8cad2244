import { service, ofStock } from '../../service'
import { batchesOf } from '../../engine/batches'

export default service(ofStock('ShopTools', 'MPOS', 'WholesaleApp', 'supplyChainApp'), {
  GetBatchNo: ({ input, world }) =>
    batchesOf(world, input.skuId, input.stockId).find((batch) => batch.batchNo === input.batchNo) ?? null,
})
