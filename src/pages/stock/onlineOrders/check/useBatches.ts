import { call, showError } from '@/api'
import { selectBatchResult, selectBatch, type BatchAnswer } from '@/bills/questions'
import { withLoading } from '@/platform'
import { ownStockId } from '../omniNote'
import { batchChanges, batchesOf, mergeBatches, spreadOf, type BatchEntry, type Spread } from './batches'
import type { CheckedLine } from './counts'
import type { Check } from './useCheck'

/** The batches of a line, chosen on the page that all bills share. `changed` clears the answer to the last scan: it is out of date. */
export function useBatches({ t, page, state, begin }: Check, changed: () => void) {
  async function saveChoice({ data, modifyItem }: BatchAnswer) {
    const { shown, ...line } = modifyItem as unknown as CheckedLine & { shown: Spread }
    try {
      const currentEntries = await withLoading(t('loading', '加载中'), () => batchesOf(state.note!.soId, line))
      const chosenBatches = await mergeBatches(shown, currentEntries, data, t)
      const { add, del } = batchChanges(line, currentEntries, chosenBatches ?? [])
      const save = () =>
        call.put('omsPort', 'OmsDnOmniCheckManagement/UpdateOmsDnSimpleBatchListDto', {
          soId: state.note!.soId,
          soSeq: line.seq,
          skuId: line.skuId,
          createOmsDnSimpleBatchDto: add,
          delIds: del,
          stockId: ownStockId(),
        })
      if (chosenBatches && add.length + del.length) await withLoading(t('isSaving', '保存中'), save)
    } catch (error) {
      showError(error)
    }
    changed()
    await begin()
  }
  page.onShow(() => selectBatchResult.take(saveChoice))

  return async function chooseBatch(line: CheckedLine) {
    const { soId, deliveryOuId, deliveryOuName, deliveryStockId, deliveryStockName } = state.note!
    let batchEntries: BatchEntry[]
    try {
      batchEntries = await withLoading(t('loading', '加载中'), () => batchesOf(soId, line))
    } catch (error) {
      return showError(error)
    }
    const { skuId, skuCode, productName, validityMgt, validDays } = line
    const { batchNo = '', productionDate = '', expirationTime = '' } = batchEntries[0] ?? {}
    const request = {
      cachedDataKey: `onlineOrder-${soId}`,
      ouId: deliveryOuId,
      skuId,
      stockId: deliveryStockId,
      batchNo,
      productionDate,
      expirationTime,
      status: 1,
      billType: 30,
      billId: soId,
      ouName: deliveryOuName,
      stockName: deliveryStockName,
      productName,
      skuCode,
      skuName: skuCode,
      validityMgt,
      validDays,
      canQtyZero: false,
      lineQty: Number(line.checkQty),
      checkCurrentOnly: true,
      batchNoMap: spreadOf(batchEntries),
      modifyItem: { ...line, specValueName: line.productSpec, shown: spreadOf(batchEntries) } as never,
    }
    await page.openWith(selectBatch, request, '/pages/inv/selectBatch/selectBatch')
  }
}
