import { shallowReactive } from 'vue'
import { call } from '@/api'
import { usePage } from '@/platform'
import type { Sku } from './lines'
import { Refusal } from './refusal'
import type { ScanRequest } from './request'

/**
 * How much the source bill leaves of each SKU, where this page has to watch it itself. Each SKU is asked for once, and all again when
 * the user comes back from the bill, which may have refused the pieces because of a colleague's.
 */
export function useSourceBill({ isRecordableQty, isScanValite, mainId, sourceBillNo, invReqUrl }: ScanRequest) {
  const limitBySku = shallowReactive(new Map<number, number>())
  const isWatched = !!isRecordableQty && !isScanValite

  async function fetchLimits(skuIds: number[]) {
    const rows = await call.post<{ skuId: number; qty: number }[] | null>(
      invReqUrl as 'http',
      '',
      { sBillNo: sourceBillNo, id: mainId, dtlInputDtos: skuIds.map((skuId) => ({ skuId })) },
      { quiet: true, timeout: 15_000 },
    )
    // -1: the source bill doesn't have it.
    for (const skuId of skuIds) limitBySku.set(skuId, -1)
    for (const row of rows ?? []) limitBySku.set(Number(row.skuId), Number(row.qty))
  }
  // Without an answer the last quantities apply: the bill checks them again.
  usePage().onShow(() => void (limitBySku.size && fetchLimits([...limitBySku.keys()]).catch(console.error)))

  async function limitOf({ skuId, skuCode }: Pick<Sku, 'skuId' | 'skuCode'>): Promise<number> {
    if (!isWatched) return Infinity
    if (!limitBySku.has(skuId)) {
      if (!mainId) throw new Refusal('billNotSaved', '单据尚未保存，无法核对来源单数量')
      await fetchLimits([skuId])
    }
    const limit = limitBySku.get(skuId)!
    if (limit < 0) throw new Refusal('SourceOrderNoBarcode', '来源单不存在条码').of(skuCode)
    return limit
  }
  return { limitBySku, limitOf }
}
