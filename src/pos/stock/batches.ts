import { call } from '@/api'
import { till } from '../sale/sale'
import type { Goods } from './listedGoods'
import type { Asking } from './stockQuestions'

export interface Batch {
  /** Batches of several goods may have one number, such as their day. */
  skuId: number
  batchNo: string
  availableQty: number
  productionDate?: string
  expirationDate?: string
}

/** The batches of goods that are managed in batches, the one to sell first in front. */
export async function batchesOf(
  { skuId, productId, barCode, barcode }: Pick<Goods, 'skuId' | 'productId' | 'barCode' | 'barcode'>,
  isIgnoreZero = true,
  asking: Asking = {},
) {
  const { ouId, stockId } = till()
  const question = {
    type: 1,
    ouId,
    stockId,
    skuId,
    productId,
    barcode: barCode ?? barcode ?? '',
    isIgnoreZero,
    batchNo: '',
    invInventoryType: 1,
  }
  const path = 'InvBatchExpirationManagement/QueryBatchDto'
  const found = await call.post<Omit<Batch, 'skuId'>[] | null>('inventoryPort', path, question, asking)
  return found?.map((batch): Batch => ({ ...batch, skuId }))
}
