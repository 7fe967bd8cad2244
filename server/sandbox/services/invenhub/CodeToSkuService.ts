import { service } from '../../service'
import { batchesOf } from '../../engine/batches'

export default service({
  GetBatchNo: ({ input, world }) =>
    batchesOf(world, input.skuId, input.stockId).find((batch) => batch.batchNo === input.batchNo) ?? null,
})
