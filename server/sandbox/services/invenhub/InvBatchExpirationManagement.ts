import { billOfType } from '../../bills/kinds'
import { stockIn } from '../../bills/purchase/kinds'
import { batchesOf } from '../../engine/batches'
import { fitting, like, pageOf, type Rule } from '../../engine/list'
import type { Line } from '../../engine/kind'
import { mustWorkFor } from '../../engine/ownership'
import { stock } from '../../engine/stock'
import { goodsOf, stockName } from '../../engine/views'
import { ofStock, stocksAsked, mayLookInto } from '../../inventory/requestedStocks'
import { paged, refuse, service, type Request } from '../../service'
import { goods, type Batch } from '../../world/goods'
import { momentOf } from '../../world/clock'

const onlineOrder = 30

/** The saved lines of the bill that a request names, with their rules. */
function linesOf(request: Request, billType: unknown, billId: unknown) {
  // Online orders store the quantity of each batch themselves.
  if (!Number(billType) || !Number(billId) || Number(billType) === onlineOrder)
    return { lines: [] as Line[], qty: 'qty', batch: 'batchNo' }
  const { kind, bill } = billOfType(request, billType, billId)
  return { ...kind.lines, lines: bill.lines }
}

export default service(ofStock('ShopTools', 'MPOS', 'WholesaleApp'), {
  /** The batches that a till can sell, by expiry date. */
  QueryBatchDto({ input, world }) {
    const batches = batchesOf(world, input.skuId, input.stockId).map((batch) => ({
      ...batch,
      availableQty: stock(world).qty(Number(input.stockId), batch.skuId, batch),
    }))
    return batches
      .filter((batch) => !input.isIgnoreZero || batch.availableQty > 0)
      .sort((one, other) => one.expirationDate.localeCompare(other.expirationDate))
  },
  /** For the download: every batch with its warehouse. */
  PagingBatch(request) {
    const { input, world } = request
    const stockIds = new Set(stocksAsked(request, mayLookInto).map(({ id }) => id))
    const ofSku =
      (field: 'barcode' | 'skuCode' | 'productCode'): Rule<Batch> =>
      (batch, asked) =>
        like(field)(goodsOf(world, batch), asked)
    const batches = goods(world).batches.filter(({ stockId }) => stockIds.has(stockId))
    const matchingBatches = fitting(batches, input, {
      batchNo: like('batchNo'),
      barCode: ofSku('barcode'),
      skuCode: ofSku('skuCode'),
      productCode: ofSku('productCode'),
    })
    return pageOf(matchingBatches, input, (batch) => {
      const { barCode, skuCode, productCode, productName, spec } = goodsOf(world, batch)
      return {
        ...batch,
        barCode,
        skuCode,
        productCode,
        productName,
        skuSpec: spec,
        ouId: world.group.ouId,
        ouName: world.group.ouName,
        stockName: stockName(world, batch.stockId),
        statusText: batch.status ? '启用' : '停用',
      }
    })
  },

  /** The batches of one SKU in one warehouse, with what the bill holds of each. */
  PagingBatchForComponent(request) {
    const { input, world } = request
    const { lines, qty: qtyField, batch: batchField } = linesOf(request, input.billType, input.billId)
    const matchingBatches = batchesOf(world, input.skuId, input.stockId).filter(
      (batch) => batch.status && batch.batchNo.includes(input.batchNo ?? ''),
    )
    return paged(
      matchingBatches.map((batch) => {
        const line = lines.find((other) => other.skuId === batch.skuId && other[batchField] === batch.batchNo)
        const invQty = stock(world).qty(Number(input.stockId), batch.skuId, batch)
        return {
          ...goodsOf(world, batch),
          ...batch,
          billId: line?.id ?? 0,
          invQty,
          qty: invQty,
          nowQty: line?.[qtyField] ?? 0,
          outQty: line?.outQty ?? 0,
        }
      }),
      input,
    )
  },

  IsSkuParticipateBatch(request) {
    const { input, world } = request
    const { lines, batch: batchField } = linesOf(request, input.type, input.id)
    const batch = batchesOf(world, input.skuId, input.stockId).find((other) => other.batchNo === input.batchNo)
    return {
      isParticipateBatch: !!batch,
      isBatchHave: lines.some((line) => line.skuId === Number(input.skuId) && line[batchField] === input.batchNo),
      productionDate: batch?.productionDate ?? '',
      expirationDate: batch?.expirationDate ?? '',
    }
  },

  Create({ input, user, world }) {
    const batchNo = String(input.batchNo ?? '').trim() || refuse('请填写批次')
    const sku = goodsOf(world, { skuId: Number(input.skuId) })
    const stockId = Number(input.stockId)
    if (!stockName(world, stockId)) refuse('请先选择仓库')
    mustWorkFor({ user, world }, stockId)
    // Purchases may leave out the production date.
    if (sku.validityMgt && !input.productionDate && Number(input.billType) !== stockIn.billType)
      refuse('商品已开启有效期管理，请填写生产日期！')
    const { batches } = goods(world)
    if (batches.some((batch) => batch.skuId === sku.skuId && batch.batchNo === batchNo && batch.stockId === stockId))
      refuse(`批次 ${batchNo} 已存在`)
    const dateOf = (text: unknown) => (text ? new Date(momentOf(text)).toISOString() : '')
    batches.push({
      skuId: sku.skuId,
      batchNo,
      stockId,
      validDays: sku.validDays,
      status: Number(input.status ?? 1),
      productionDate: dateOf(input.productionDate),
      expirationDate: dateOf(input.expirationTime),
      inDate: new Date().toISOString(),
    })
  },
})
