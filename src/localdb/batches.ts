import { selectInformation } from './SQlite'

export interface DeviceBatch {
  skuId: number
  batchNo: string
  productionDate: string
  expirationDate: string
  validDays: number
  /** The quantity in the books, where an order contains it. */
  invQty?: number
}

/**
 * The batches of a SKU that the device knows: those of the warehouse and of the order first, then the latest ones.
 * Batches of other warehouses are included, because shops may share a batch number, for which the device only stores
 * the last warehouse.
 */
export async function batchesOnDevice(
  skuId: number,
  { stockId, billCode }: { stockId?: number | ''; billCode?: string },
): Promise<DeviceBatch[]> {
  const [downloaded, lines] = await Promise.all([
    selectInformation('batchRecord', { skuId }),
    billCode ? selectInformation('stocktakingDetail', { billCode, skuId }) : [],
  ])
  const ofOrder = lines
    .filter(({ batchNo }) => batchNo && batchNo !== 'null')
    .map(({ batchNo, productionDate, expirationDate, validDays, invQty }) => ({
      skuId,
      batchNo,
      productionDate,
      expirationDate,
      validDays: Number(validDays) || 0,
      ...(typeof invQty === 'number' && { invQty }),
    }))
  const ofStock = downloaded.filter((batch) => batch.stockId === Number(stockId))
  const near = new Set([...ofStock, ...ofOrder].map(({ batchNo }) => batchNo))
  const isNear = ({ batchNo }: DeviceBatch) => Number(near.has(batchNo))
  const madeAt = ({ productionDate }: DeviceBatch) => Date.parse(productionDate) || 0
  const known = [...new Map([...downloaded, ...ofOrder].map((batch) => [batch.batchNo, batch])).values()]
  return known.sort((one, other) => isNear(other) - isNear(one) || madeAt(other) - madeAt(one))
}
