import { selectInformation } from './SQlite'

export interface DeviceBatch {
  skuId: number
  batchNo: string
  productionDate: string
  expirationDate: string
  validDays: number
  /** What the books say, where an order has it. */
  invQty?: number
}

/** The batches of a SKU that the device knows: those downloaded, of one warehouse or all, and those that the order lists. */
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
  const ofStock = downloaded.filter((batch) => !stockId || batch.stockId === Number(stockId))
  return [...new Map([...ofStock, ...ofOrder].map((batch) => [batch.batchNo, batch])).values()]
}
