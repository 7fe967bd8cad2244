import { findOrder, deliveryNoteId, findOpenOrder } from '../../bills/onlineOrder'
import { changeBatches, countPiece } from '../../bills/onlineReview'
import { batchesOf } from '../../engine/batches'
import { goodsOf } from '../../engine/views'
import { paged, refuse, service } from '../../service'

export default service(['ShopTools', 'APP-SmartVendingMachine'], {
  GetReviewResult: ({ input, user, world }) => findOrder(world, user, input.soid).isReviewed,
  UpdateReviewSingleCount: ({ input, user, world }) =>
    countPiece(world, findOpenOrder(world, user, deliveryNoteId(input.soId)), input),

  QueryDnSimpUnique({ input, user, world }) {
    const { lines } = findOrder(world, user, deliveryNoteId(input.soid))
    return paged(
      lines.flatMap(({ skuId, codes }) => codes.map((productUniqueCode) => ({ skuId, productUniqueCode }))),
      input,
    )
  },
  QueryDnSimpBatch({ input, user, world }) {
    const order = findOrder(world, user, deliveryNoteId(input.soId))
    const line = order.lines.find(({ seq }) => seq === Number(input.soSeq)) ?? refuse('商品不在这张发货单中')
    const { skuId, skuCode, barcode, productName, spec, validityMgt, validDays } = goodsOf(world, line)
    const knownBatches = batchesOf(world, skuId, order.deliveryStockId)
    return paged(
      line.batches.map((batch) => {
        const { productionDate = '', expirationDate = '' } =
          knownBatches.find(({ batchNo }) => batchNo === batch.batchNo) ?? {}
        return {
          skuId,
          skuCode,
          barcode,
          productName,
          spec,
          validityMgt,
          validDays,
          ...batch,
          originBatchNo: batch.batchNo,
          productionDate,
          expirationDate,
          expirationTime: expirationDate,
        }
      }),
      input,
    )
  },
  UpdateOmsDnSimpleBatchListDto({ input, user, world }) {
    const order = findOpenOrder(world, user, deliveryNoteId(input.soId))
    if (order.isReviewed) refuse('这张发货单已经复核完成')
    const line = order.lines.find(({ seq }) => seq === Number(input.soSeq)) ?? refuse('商品不在这张发货单中')
    changeBatches(world, line, input.createOmsDnSimpleBatchDto ?? [], (input.delIds ?? []).map(Number))
  },
  EmptyCheckQty({ input, user, world }) {
    const order = findOpenOrder(world, user, input.id)
    for (const line of order.lines) Object.assign(line, { checkQty: 0, codes: [], batches: [] })
    order.isReviewed = false
  },
})
