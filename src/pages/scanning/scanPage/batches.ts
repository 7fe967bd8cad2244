import { spreadCodes } from '@/batches'
import type { BatchAnswer, BatchQuantity, ScanRow, SelectBatch } from '@/bills/questions'
import { FLOAT_CALC } from '@/common'
import { isListed, lineOf, rowOf, totalOf, type Line, type Sku } from './lines'
import type { ScanRequest } from './request'

const emptyBatch = { batchNo: '', productionDate: '', expirationTime: '', status: 1, canQtyZero: false }

function goodsOf({ skuId, skuCode, productName, validityMgt, validDays }: Sku | Line) {
  return { skuId, skuName: skuCode, productName, skuCode, validityMgt, validDays }
}

/** For the page that makes a batch which doesn't exist yet. */
export const newBatchRequest = (sku: Sku, { batchConfig, cachedDataKey = '' }: ScanRequest): SelectBatch =>
  ({
    cachedDataKey,
    ...goodsOf(sku),
    ...emptyBatch,
    batchNo: sku.batchNo ?? '',
    ...batchConfig,
    billType: 0,
    billId: 0,
  }) as SelectBatch

/** The request to the page that chooses batches: what is counted of each already, and for which bill. */
export function batchRequest(line: Line, lines: Line[], request: ScanRequest, showDtlQty: boolean): SelectBatch {
  const { batchConfig, cachedDataKey = '', locationCode, isZoning, qtyKey, isLocalDatabase } = request
  const sameSku = lines.filter((other) => other.skuId === line.skuId && other.batchNo)
  return {
    cachedDataKey,
    ...goodsOf(line),
    ...emptyBatch,
    modifyItem: rowOf(line, qtyKey),
    modifyIndex: lines.indexOf(line),
    locationCode,
    isZoning,
    initialQtyZero: showDtlQty,
    lineQty: totalOf(lines, line.skuId),
    offline: isLocalDatabase,
    batchNoMap: Object.fromEntries(sameSku.map((other) => [other.batchNo, Number(other.qty)])),
    ...batchConfig,
    billType: showDtlQty ? batchConfig?.billType : 0,
    billId: showDtlQty ? Number(batchConfig?.billId) : 0,
  }
}

/** The lines with the batches that were chosen in place of those that the SKU had. The last new one stands on top. */
export function withBatches(
  lines: Line[],
  { data, modifyItem }: BatchAnswer,
  { qtyKey, locationCode }: ScanRequest,
  showDtlQty: boolean,
): Line[] {
  const batchesByNo = new Map(data.map((batch) => [batch.batchNo, batch]))
  const skuId = Number(modifyItem!.skuId)
  const countedFields = ({
    batchNo,
    productionDate,
    expirationDate,
    nowQty,
    nowQtyClone,
    invQty,
    retailPrice,
  }: BatchQuantity) => {
    const amount = FLOAT_CALC.multiply(retailPrice ?? 0, nowQty)
    return {
      batchNo,
      productionDate,
      expirationDate,
      qty: Number(nowQty),
      amount,
      retailAmount: amount,
      invQty,
      ...(showDtlQty && { dtlQty: nowQtyClone }),
    }
  }
  const keptLines = lines
    .filter((line) => line.skuId !== skuId || batchesByNo.has(line.batchNo) || (!!line.batchNo && isListed(line)))
    .map((line) => {
      if (line.skuId !== skuId) return line
      const batch = batchesByNo.get(line.batchNo)
      // Without a network, only the line knows the stock according to the books.
      return batch
        ? { ...line, ...countedFields({ ...batch, invQty: batch.invQty ?? (line.invQty as number | undefined) }) }
        : { ...line, qty: 0 }
    })
  const knownBatchNos = new Set(keptLines.filter((line) => line.skuId === skuId).map((line) => line.batchNo))
  // New batches have the same goods, but the order doesn't list them and the bill hasn't saved them.
  const { DID: _row, id: _line, dtlQty: _saved, ...goods } = modifyItem as ScanRow
  const newLines = data
    .filter((batch) => !knownBatchNos.has(batch.batchNo))
    .map((batch) => ({ ...lineOf(goods, qtyKey), ...countedFields(batch), productUniqueCode: [], locationCode }))
    .reverse()
  // The last counted comes first, where the user looks for it.
  const linesNow = [...newLines.filter(({ qty }) => qty), ...keptLines, ...newLines.filter(({ qty }) => !qty)]
  const removedLines = lines
    .filter((line) => !linesNow.some(({ key }) => key === line.key))
    .map((line) => ({ ...line, qty: 0 }))
  const ofSku = [...linesNow, ...removedLines].filter((line) => line.skuId === skuId)
  const codes = spreadCodes(ofSku.map(({ qty, productUniqueCode }) => ({ qty: Number(qty), codes: productUniqueCode })))
  return linesNow.map((line) =>
    line.skuId === skuId ? { ...line, productUniqueCode: codes[ofSku.indexOf(line)] } : line,
  )
}
