/*
 * Connects the page for adding goods and the scan page to one request. What either page returns
 * gets its prices first, then becomes changes for confirm, which runs the stock check before
 * saving. Both pages open only once saveFirst has agreed, and the line queries give them what the
 * request already holds.
 */
import { showError } from '@/api'
import {
  autoAdjust, cachedDataKey, CHECK_SD0086, takePrices, useEntries, usePipeline, useStockCheck, type AskUser, type Bill, type BillLine,
} from '@/bills'
import { askLines, billType, withQty, type RequestHeader } from './request'

const pageKey = 'applicationForAllocationDetail'

/** How goods get onto a request: by hand or by scan. */
export function useGoods(bill: Bill<RequestHeader>, askUser: AskUser) {
  const checkStock = useStockCheck(askUser, {
    url: 'InvMovereqManagement/CheckStock',
    // Added and changed lines go whole, deleted ones only as ids. Missing lists are sent as empty
    // arrays.
    body: ({ add = [], upd = [], del = [] }) => ({
      id: bill.id, outOuId: bill.header.outOuId, outStockId: bill.header.outStockId,
      dtlCreateDtoList: add, dtlUpdateDtoList: upd, dtlDeleteDtoList: del.map((line) => line.id),
    }),
    // The adjusted changes go straight to bill.saveData and not through confirm again.
    adjust: (shortages, changes) => bill.saveData(autoAdjust(shortages, changes, { qtyKey: 'qty', withQty })),
  })

  // A bill without an id and without added lines skips the stock check: an id of 0 with an empty
  // add list passes at once, while the same bill with one added line is checked.
  const { confirm, handleSave, saveFirst } = usePipeline(
    bill,
    [async (changes) => (!bill.id && !changes.add?.length) || checkStock(changes)],
    { gate: () => CHECK_SD0086(bill.header.inOuId) },
  )

  // The quantity may arrive as text, so "3" becomes 3 before withQty sets it on the line.
  const asLines = (rows: { qty: number }[]) => rows.map((row) => withQty(row as unknown as BillLine, Number(row.qty)))

  const entries = useEntries(bill.t, {
    isReady: bill.isReady,
    async specConfirm({ add, modify, delete: gone }) {
      if (!(await takePrices(bill.header.outOuId, add, modify))) return
      await confirm({ add: asLines(add), upd: asLines(modify), del: gone as unknown as BillLine[] }, 'specSaveEnd')
    },
    async fastConfirm(rows) {
      if (!(await takePrices(bill.header.outOuId, rows))) return
      // Scanned rows are all sent as additions: id 0 replaces whatever id they had, and a missing
      // batch number becomes an empty string.
      await confirm({ add: asLines(rows.map((row) => ({ ...row, id: 0, batchNo: row.batchNo ?? '' }))), areScans: true }, 'fastSaveEnd')
    },

    async getProductLines(productOrSku) {
      const { pagedResultDtoList } = await askLines({ id: bill.id, productOrSku, maxResultCount: 999 })
      return pagedResultDtoList.items.map((line) => ({ ...line, qty: Number(line.qty) }))
    },
    async getDtlQty({ skuId, barcode }) {
      // A bill without an id has no stored lines to ask for.
      if (!bill.id) return undefined
      try {
        const { pagedResultDtoList } = await askLines({ id: bill.id, skuOrBarcode: barcode, maxResultCount: 99 })
        // The query goes by barcode, so the SKU still has to be matched. No match gives undefined,
        // as a failed call does.
        return pagedResultDtoList.items.find((line) => line.skuId === skuId)?.qty as number | undefined
      } catch (error) {
        showError(error)
      }
    },
  })

  return {
    handleSave, checkStock,

    async openAddDetail() {
      if (!(await saveFirst())) return
      const { id, outOuId, outStockId, inOuId, inStockId, brandId = 0 } = bill.header
      await entries.openAddDetail({
        productId: '', totalQty: bill.totalQty, isPassBatchAndUniqueVerify: true, emitKey: 'specSave', pageKey,
        httpParams: {
          id, outOuId, outStockId, inOuId, inStockId, productCode: '', billType, isCheckIsCombine: true, isCheckIsServiceCategory: true, brandId,
        },
      })
    },

    async openScanPage() {
      if (!(await saveFirst())) return
      const { outOuId, inOuId, brandId } = bill.header
      await entries.openScanPage({
        inventoryStatus: [1, 2, 3, 4], outOuId, inOuId, pageKey, emitKey: 'fastSave', showDtlQtyIsShow: !!bill.id,
        isCachingData: true, cachedDataKey: cachedDataKey(bill), isCombinedProduct: true, isServiceProduct: true, brandCheckId: brandId || '',
      })
    },
  }
}
