import { transferRecord, type Bill, type TransferHeader } from '@/bills/bill'
import { useGoods as useBillGoods, useSource, type AskUser } from '@/bills/goods'
import { removeQuantities, type UniqueSetting } from '@/bills/lines'
import { toast } from '@/platform'
import { scanVerdict, takesAnyQuantity } from './sourceRules'
import { billType, withOutQty } from './transferOut'
import type { useChecks } from './useChecks'

/** The number for an allocation request as a transfer's source. */
const fromRequest = 11

/** How goods get onto the bill: by hand, by scan, by RFID, or as batches of a line. */
export function useGoods(bill: Bill<TransferHeader>, checks: ReturnType<typeof useChecks>, askUser: AskUser) {
  const { t } = bill
  const KC0043 = () => bill.parameters.values.KC0043
  const isOfDamaged = () => bill.header.extSbillTypeid === 'inv_defectreq'

  const source = useSource(bill, {
    billType,
    billCode: () => (bill.header.sBillTypeid === fromRequest ? bill.header.sBillNo : undefined),
    cameFilled: isOfDamaged,
    mayBeEmpty: () => takesAnyQuantity(KC0043()),
    verdict: (question, open) => scanVerdict(question, open, KC0043(), t),
  })

  const goods = useBillGoods(bill, askUser, {
    billType,
    withQty: withOutQty,
    source,
    clearQty: () => removeQuantities(bill, (method) => `InvMoveInoutManagement/${method}`),
    place: () => ({
      ouId: bill.header.outOuId,
      ouName: bill.header.outOuName,
      stockId: bill.header.outStockId,
      stockName: bill.header.outStockName,
    }),
    mark: () => ({ moveInoutId: bill.id }),
    stockCheck: { url: 'InvMoveInoutManagement/CheckStock', hasBatch: true, movesGoods: true },
    checks: [checks.checkQty],
    async linesOf(productOrSku, isBarcode) {
      const { items } = await transferRecord.lines({
        id: bill.id,
        type: 3,
        productOrSku,
        maxResultCount: isBarcode ? 99 : 999,
      })
      return items
    },
    addDetail() {
      const { id, outOuId, outStockId, inOuId, inStockId, brandId = 0 } = bill.header
      return {
        httpParams: {
          matchAllOuIds: true,
          id,
          outOuId,
          outStockId,
          inOuId,
          inStockId,
          productCode: '',
          billType,
          isCheckIsCombine: true,
          isCheckIsServiceCategory: true,
          brandId,
        },
      }
    },
    scanPage(batchConfig) {
      const { outOuId, inOuId, outStockId, sBillNo, brandId = 0 } = bill.header
      return {
        outOuId,
        inOuId,
        stockId: outStockId,
        hasUnique: true,
        uniqueByMode: true,
        batchConfig,
        inventoryStatus: [2],
        isScanValite: true,
        brandCheckId: brandId,
        isRecordableQty: !!sBillNo && KC0043() === '0',
      }
    },
    rfid: { billType: 1, emitKey: 'rfidSave' },
  })

  const uniqueSetting: UniqueSetting = {
    uniqueListkey: 'outIqueBasicDto',
    searchKey: 'productOrSku',
    url: 'InvMoveInoutManagement/UniqueDtl',
    params: () => ({ id: bill.id, type: 3 }),
    openValidateFn: (open) => (bill.isDtlModify ? toast(t('saveChanges', '请先保存修改的明细数据！')) : open()),
  }

  return {
    ...goods,
    uniqueSetting,
    async openAddDetail() {
      if (!bill.isModifiable) return
      if (isOfDamaged()) {
        return toast(t('cannotAddGoods', '残次登记单流转生成的调拨出库单无法添加商品！'))
      }
      await goods.openAddDetail()
    },
  }
}
