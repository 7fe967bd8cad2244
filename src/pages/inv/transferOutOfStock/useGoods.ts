/*
 * Turns goods picked by hand, scanned, read by RFID or split into batches into added, changed and
 * deleted lines of the bill. The first three go through `confirm`, whose pipeline holds a quantity
 * check and a stock check with the server, while batches are saved directly. If stock is short,
 * the stock check can cut the lines and save the result itself. The returned methods open the
 * entry pages and go on only if `saveFirst` agrees; the pages answer through the callbacks in
 * `entries`.
 */
import { showError } from '@/api'
import {
  autoAdjust, cachedDataKey, lastCodes, takePrices, transferRecord, uniqueEntries, useEntries, usePipeline, useStockCheck,
  type Bill, type BillLine, type LineChanges, type TransferHeader, type UniqueSetting, type useTips,
} from '@/bills'
import { toast } from '@/platform'
import { scanVerdict } from './sourceRules'
import { billType, withOutQty } from './transferOut'
import type { useChecks } from './useChecks'

/** How goods get onto the bill: by hand, by scan, by RFID, or as batches of a line. */
export function useGoods(bill: Bill<TransferHeader>, checks: ReturnType<typeof useChecks>, askUser: ReturnType<typeof useTips>) {
  const { t } = bill
  const KC0043 = () => bill.parameters.values.KC0043
  // The row is cast, not checked, so callers must hand over something that carries the fields of a
  // line. The bill's id is set last and wins over one that the row brings.
  const newLine = (row: object, qty: number) => withOutQty({ ...(row as BillLine), moveInoutId: bill.id }, qty)

  const checkStock = useStockCheck(askUser, {
    url: 'InvMoveInoutManagement/CheckStock',
    hasBatch: true,
    // Lists that a change leaves out are sent as empty ones. Added and changed lines go whole,
    // deleted ones by id alone, so `checkStock({})` asks about the bill with no changes.
    body: ({ add = [], upd = [], del = [] }) => ({
      id: bill.id, outOuId: bill.header.outOuId, outStockId: bill.header.outStockId,
      dtlCreateDtoList: add, dtlUpdateDtoList: upd, dtlDeleteDtoList: del.map((line) => line.id),
    }),
    async adjust(shortages, changes) {
      const { giveUps, ...cut } = autoAdjust(shortages, changes, { qtyKey: 'outQty', withQty: withOutQty })
      const { uniqueDel: going = [] } = changes
      // Codes that were already leaving stay on the list, and those found for the lines given up
      // are added to them.
      const uniqueDel = [...going, ...lastCodes([...bill.lines, ...shortages], giveUps, going)]
      // The codes to add are gathered again from the cut lines, added and changed alike, so that
      // they agree with the quantities after the cut. This goes straight to `saveData`, not back
      // through `confirm`.
      await bill.saveData({ ...cut, uniqueAdd: uniqueEntries([...cut.add, ...cut.upd], bill.id), uniqueDel })
    },
  })

  // The stock check passes without a request while the bill has no id and nothing is added. With
  // no id and one new line, or with any saved bill, the server is asked.
  const { confirm, handleSave, saveFirst } = usePipeline(bill, [
    checks.checkQty,
    async (changes) => (!bill.id && !changes.add?.length) || checkStock(changes),
  ])

  // Callers use the answer as a yes or no and build their lines from the same rows afterwards. It
  // must be awaited first, because `newLine` copies the row.
  const priced = (...lists: { skuId: number }[][]) => takePrices(bill.header.outOuId, ...lists)

  /** New lines with their codes, which travel on them as well. */
  const withCodes = (add: BillLine[]): LineChanges => ({ add, uniqueAdd: uniqueEntries(add, bill.id) })

  const entries = useEntries(t, {
    isReady: bill.isReady,

    async specConfirm({ add, modify, delete: gone }) {
      if (!(await priced(add, modify))) return
      const lines = (rows: typeof add) => rows.map((row) => newLine(row, row.qty))
      await confirm({ add: lines(add), upd: lines(modify), del: gone as unknown as BillLine[] }, 'specSaveEnd')
    },

    async fastConfirm(rows) {
      if (!(await priced(rows))) return
      // A scanned quantity may be text, hence `Number`. The code is put under `uniqueCodes` before
      // `withCodes` gathers the codes from the lines.
      const lines = rows.map((row) => newLine({ ...row, uniqueCodes: row.productUniqueCode }, Number(row.qty)))
      await confirm({ ...withCodes(lines), areScans: true }, 'fastSaveEnd')
    },

    // Ends with the same event as a scan. A failure of the lookup or of the save is shown here and
    // not passed on.
    async rfidConfirm(rows) {
      try {
        const pieces = await transferRecord.newPieces(rows, bill.header.billCode, billType)
        await confirm(withCodes(pieces.map((row) => newLine(row, row.qty))), 'fastSaveEnd')
      } catch (error) {
        showError(error)
      }
    },

    async batchConfirm({ data, modifyItem }) {
      if (!modifyItem) return
      const line = modifyItem as BillLine
      // Each batch becomes a full copy of the line with its own id, dates and quantity. The remark
      // stays only with the batch number it was written for.
      const lines = data.map(({ billId, batchNo, productionDate, expirationDate, nowQty }) =>
        withOutQty({ ...line, id: billId, batchNo, productionDate, expirationDate, remark: batchNo === line.batchNo ? line.remark : '' }, nowQty),
      )
      await bill.saveData({
        add: lines.filter((each) => !each.id),
        upd: lines.filter((each) => each.id),
        del: lines.some((each) => each.id === line.id) ? [] : [line],
      })
    },

    async scanValidater(question) {
      // A reload of the scan page has forgotten it.
      if (!checks.sourceDtl.value) await checks.getSourceDtl()
      // Without a source bill, or if its lines could not be had, the answer is an empty object and
      // no source rule is applied.
      return bill.header.sBillNo && checks.sourceDtl.value ? scanVerdict(question, checks.sourceDtl.value, KC0043()) : {}
    },

    async getProductLines(productOrSku) {
      const { items } = await transferRecord.lines({ id: bill.id, type: 3, productOrSku, maxResultCount: 999 })
      return items.map((line) => ({ ...line, qty: Number(line.outQty) }))
    },

    getDtlQty: (row) => transferRecord.savedQty(bill.id, row),
  })

  const batchSetting = () => ({
    billType, billId: bill.id, stockId: bill.header.outStockId, stockName: bill.header.outStockName,
    ouId: bill.header.outOuId, ouName: bill.header.outOuName, isAdd: false,
  })

  const uniqueSetting: UniqueSetting = {
    uniqueListkey: 'outIqueBasicDto', searchKey: 'productOrSku', url: 'InvMoveInoutManagement/UniqueDtl', params: () => ({ id: bill.id, type: 3 }),
    openValidateFn: (open) => (bill.isDtlModify ? toast(t('saveChanges', '请先保存修改的明细数据！')) : open()),
  }

  return {
    handleSave, checkStock, batchSetting, uniqueSetting,

    async openAddDetail() {
      if (!bill.isModifiable) return
      // Refused before `saveFirst`, so that nothing is saved for a page that will not open.
      if (bill.header.extSbillTypeid === 'inv_defectreq') {
        return toast(t('cannotAddGoods', '残次登记单流转生成的调拨出库单无法添加商品！'))
      }
      if (!(await saveFirst())) return
      // Read after the save, so that the page gets the header as the save left it.
      const { id, outOuId, outStockId, inOuId, inStockId, brandId = 0 } = bill.header
      await entries.openAddDetail({
        productId: '', totalQty: bill.totalQty, emitKey: 'specSave',
        httpParams: {
          matchAllOuIds: true, id, outOuId, outStockId, inOuId, inStockId, productCode: '', billType,
          isCheckIsCombine: true, isCheckIsServiceCategory: true, brandId,
        },
      })
    },

    async openScanPage() {
      if (!(await saveFirst()) || !(await checks.getSourceDtl())) return
      const { outOuId, inOuId, outStockId, sBillNo, brandId = 0 } = bill.header
      // Quantities are recordable only with a source bill and KC0043 at '0'; a source bill with
      // KC0043 at '1' gives false.
      await entries.openScanPage({
        outOuId, inOuId, stockId: outStockId, hasUnique: true, uniqueByMode: true, batchConfig: batchSetting(), emitKey: 'fastSave',
        inventoryStatus: [2], isScanValite: true, showDtlQtyIsShow: !!bill.id, isCachingData: true, cachedDataKey: cachedDataKey(bill),
        isCombinedProduct: true, isServiceProduct: true, brandCheckId: brandId, isRecordableQty: !!sBillNo && KC0043() === '0',
      })
    },

    async openRfidScan() {
      // The save comes last, so a locked bill or a device that may not read RFID causes none.
      if (!bill.isModifiable || !(await entries.mayReadRfid()) || !(await saveFirst())) return
      await entries.openRfidScan({ billCode: bill.header.billCode!, billType: 1, emitKey: 'rfidSave' })
    },
  }
}
