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

/** The batches of a SKU that the device knows: downloaded ones, of one warehouse or all, and those listed in the order. */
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
