import { call } from '@/api'
import { isShared, scanPatience, uniqueModeOf, type scanCode, type ScannedSku } from '@/scan'
import type { OmniNote } from '../omniNote'

/** Why a code doesn't count: it names goods whose pieces have codes of their own, or a batch that the warehouse doesn't know. */
export type Fault = 'unique' | { batchNo: string }

/** A piece as the review counts it. */
export interface Piece {
  sku: ScannedSku
  productUniqueCode: string
  batchNo: string
}

/** The piece that was scanned; nothing for a code without goods. */
export async function findPiece(
  code: string,
  note: OmniNote,
  ask: typeof scanCode,
): Promise<Piece | { fault: Fault } | undefined> {
  const sku = await ask({
    skuCode: code,
    outOuId: Number(note.deliveryOuId),
    inOuId: '',
    inventoryStatus: [2],
    stockId: note.stockId,
  })
  if (!sku) return undefined
  const isGoodsCode = isShared(code, sku)
  const mode = await uniqueModeOf(sku, Number(note.deliveryOuId))
  if (mode === 'whole' && isGoodsCode) return { fault: 'unique' }
  const batchNo = isGoodsCode ? '' : (sku.batchNo ?? '')
  if (batchNo) {
    const isKnown = await call.get(
      'inventoryPort',
      'CodeToSkuService/GetBatchNo',
      { skuId: sku.skuId, batchNo, stockId: note.deliveryStockId },
      { timeout: scanPatience },
    )
    if (!isKnown) return { fault: { batchNo } }
  }
  // Goods without codes of single pieces may have a second barcode, such as the maker's.
  const isPiece = !isGoodsCode && (!!mode || !!sku.productUniqueCode)
  return { sku, productUniqueCode: isPiece ? code : '', batchNo }
}
