import { call, ServerError } from '@/api'
import type { OmniNote } from '../omniNote'

/** Where the reception is bad, whoever scans must soon hear how a piece stands (ms). */
export const patience = 15_000

interface ScannedSku {
  skuId: number
  skuCode: string
  barcode: string
  batchNo?: string
  uniqueMgt?: boolean
  productUniqueCode?: string
  skuName?: string
  productName?: string
}

/** Why a code doesn't count: it names goods whose pieces have codes of their own, or a batch that the warehouse doesn't know; or the back end says so. */
export type Fault = 'unique' | { batchNo: string } | { words: string }

/** A piece as the review counts it. */
export interface Piece {
  sku: ScannedSku
  productUniqueCode: string
  batchNo: string
}

async function resolve(code: string, note: OmniNote): Promise<Piece | { fault: Fault }> {
  const sku = await call.post<ScannedSku>('basicPort', 'SkuManagement/ScanCode', {
    skuCode: code, outOuId: Number(note.deliveryOuId), inOuId: '', inventoryStatus: [2], stockId: note.stockId,
  }, { timeout: patience })
  const isGoodsCode = [sku.skuCode, sku.barcode].includes(code)
  if (sku.uniqueMgt && isGoodsCode) return { fault: 'unique' }
  const batchNo = isGoodsCode ? '' : (sku.batchNo ?? '')
  if (batchNo) {
    const isKnown = await call.get('inventoryPort', 'CodeToSkuService/GetBatchNo', { skuId: sku.skuId, batchNo, stockId: note.deliveryStockId }, { timeout: patience })
    if (!isKnown) return { fault: { batchNo } }
  }
  // Any other code than its own names goods that have none, such as the maker's barcode.
  const isPiece = !isGoodsCode && (sku.uniqueMgt || !!sku.productUniqueCode)
  return { sku, productUniqueCode: isPiece ? code : '', batchNo }
}

/** What was scanned; a refusal comes in the back end's words. */
export const findPiece = (code: string, note: OmniNote) =>
  resolve(code, note).catch((error): { fault: Fault } => {
    if (error instanceof ServerError && error.outcome === 'refused') return { fault: { words: error.message } }
    throw error
  })
