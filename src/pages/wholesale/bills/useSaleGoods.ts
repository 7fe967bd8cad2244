import { showError } from '@/api'
import type { Bill } from '@/bills/bill'
import { askToRecount, useEntries, usePipeline } from '@/bills/goods'
import { isOfSameSource, savedCodes, type LineChanges } from '@/bills/lines'
import type { BatchAnswer, ScanQuestion, ScanRow, ScanVerdict } from '@/bills/questions'
import { isSound } from '@/bills/review'
import { FLOAT_CALC } from '@/common'
import { toast } from '@/platform'
import { loadCodeRules } from '@/scan'
import { movesStock, type SaleKind } from './kinds'
import { newDtlHandler } from './newLines'
import { withQty } from './prices'
import { fetchLines, queryExsitDtl } from './saleBill'
import type { SaleHeader } from './saleHeader'
import type { SaleLine } from './saleLine'
import { nameBatches, addScannedPieces, scannableQty } from './scannedPieces'
import type { useSaleStock } from './useSaleStock'
import { useSourceGoods } from './useSourceGoods'

/** Without a customer and terms no goods have a price. */
async function mayAdd(bill: Bill<SaleHeader>) {
  const { t } = bill
  if (!bill.isModifiable) return false
  const { customerName, priceModeId } = bill.header
  const fault =
    (!customerName && t('chooseClientFirst', '请先选择客户')) ||
    (![11, 12].includes(Number(priceModeId)) && t('wrongPriceMode', '客户取价方式异常')) ||
    (bill.isDtlModify && t('saveChanges', '请先保存修改的明细数据！'))
  if (fault) toast(fault)
  // A search would hide the new goods.
  return !fault && (bill.id ? bill.search('') : isSound(bill))
}

/** How goods get onto a wholesale bill: typed, scanned, as batches, or from the bills that it was made of. */
export function useSaleGoods(kind: SaleKind, bill: Bill<SaleHeader>, checkStock: ReturnType<typeof useSaleStock>) {
  const { t } = bill
  const { qtyKey, codes } = kind
  const qtyOf = (line: SaleLine) => Number(line[qtyKey] || 0)
  const setQty = (line: SaleLine, qty: number) => withQty(kind, bill, line, qty)
  const fetchStoredLines = (skuIds: number[]) => queryExsitDtl(kind, bill.id, skuIds)
  const hasSource = () => !!kind.onlyOrdered || !!bill.header.sbillNo
  const counting = () => ({ qtyKey, codes, hasPieces: hasSource() })

  const { confirm, handleSave } = usePipeline(bill, [
    async (changes) => (!bill.id && !changes.add?.length) || checkStock(changes),
  ])

  /** Turns scanned pieces into changes of the bill: onto its lines of the same goods, or as new lines. */
  async function changesFromScans(rows: ScanRow[]): Promise<LineChanges | undefined> {
    const storedLines = await fetchStoredLines(rows.map((row) => row.skuId))
    const batchChanges = nameBatches(rows, storedLines, counting(), setQty)
    const currentLines = storedLines.map((line) => batchChanges.upd.find(({ id }) => id === line.id) ?? line)
    const { batches, upd, fresh } = addScannedPieces(
      batchChanges.rows,
      currentLines.filter((line) => !batchChanges.del.includes(line)),
      counting(),
      setQty,
    )
    const add = await newDtlHandler(kind, bill, fresh, t)
    const isAgain = (line: SaleLine) => upd.some(({ id }) => id === line.id)
    return (
      add && {
        add: [...batchChanges.add, ...batches, ...add],
        upd: [...batchChanges.upd.filter((line) => !isAgain(line)), ...upd],
        ...(batchChanges.del.length && { del: batchChanges.del }),
        areScans: true,
      }
    )
  }

  /** The bill's lines of a SKU, as long as the scan page is open. */
  const linesBySku = new Map<number, Promise<SaleLine[]>>()
  const linesOfSku = (skuId: number) => {
    const lines = linesBySku.get(skuId) ?? fetchStoredLines([skuId])
    linesBySku.set(skuId, lines)
    lines.catch(() => linesBySku.delete(skuId))
    return lines
  }

  /** A bill that was made of another takes no more than that one has left, and no other goods. */
  async function scanValidater({ skuId, skuCode, newQty, batchNo }: ScanQuestion): Promise<ScanVerdict> {
    if (!hasSource()) return {}
    try {
      const lines = (await linesOfSku(skuId)).filter((line) => line.skuId === skuId)
      if (!lines.length) return { isSuccess: false, failedMsg: t('notOnSource', '来源单不存在SKU: {0}', skuCode) }
      const room = scannableQty(lines, counting(), !!batchNo)
      if (newQty > room)
        return { isSuccess: false, failedMsg: t('moreThanSource', 'SKU: {0} 数量不能大于来源单剩余数量', skuCode) }
      return room === Infinity ? {} : { recordableQty: FLOAT_CALC.subtract(room, newQty) }
    } catch (error) {
      showError(error)
      return { isSuccess: false, failedMsg: t('openQtyUnknown', '没有读到来源单的剩余数量，请再扫一次') }
    }
  }

  /** Replaces the batches of a line by the chosen ones. */
  async function batchConfirm({ data, modifyItem }: BatchAnswer) {
    if (!modifyItem) return false
    const line = modifyItem as SaleLine
    const storedLines = (await fetchStoredLines([line.skuId])).filter(isOfSameSource(line))
    const batchOf = (other: SaleLine) => data.find((batch) => batch.batchNo === (other.batchNo ?? ''))
    const newBatches = data.filter((batch) => !storedLines.some((other) => batchOf(other) === batch))
    const changes = {
      upd: storedLines.filter(batchOf).map((other) => setQty(other, batchOf(other)!.nowQty)),
      del: storedLines.filter((other) => !batchOf(other)),
      add: newBatches.map(({ batchNo, productionDate, expirationDate, nowQty }) =>
        setQty({ ...line, id: 0, batchNo, productionDate, validDay: expirationDate }, nowQty),
      ),
    }
    return () => confirm(changes)
  }

  /** Whether pieces may be scanned. A bill that was created with all that its source has left has no room for any. */
  async function mayTakePieces() {
    if (!bill.id || !hasSource()) return true
    try {
      const lines: SaleLine[] = await bill.loadAll()
      // Pieces without a code or batch can still be scanned by its label, even if their number is complete.
      const hasCodes = movesStock(kind)
      const hasBatchLabels =
        hasCodes &&
        lines.some(({ lotMgt }) => lotMgt) &&
        (await loadCodeRules(Number(bill.header.stockOuId))).batchLength < Infinity
      const byNumber = lines.filter((line) => !(hasCodes && line.uniqueMgt) && !(hasBatchLabels && line.lotMgt))
      const isFilled = byNumber.some(qtyOf) && !scannableQty(byNumber, counting())
      const hasRoom = scannableQty(lines, counting(), hasBatchLabels) > 0
      if (!lines.length || (hasRoom && !isFilled)) return true
      const clear = () =>
        confirm({
          upd: lines.map((line) => setQty(line, 0)),
          // The saved codes are deleted too, or the bill would refuse the same pieces.
          uniqueDel: lines.flatMap((line) => savedCodes(line, codes)),
        })
      return await askToRecount(bill, clear, hasRoom ? async () => true : undefined, t('scanOn', '继续扫描'))
    } catch (error) {
      showError(error)
      return false
    }
  }

  const openSource = useSourceGoods(kind, bill, checkStock)
  const entries = useEntries(bill, {
    scanValidater,
    batchConfirm,

    async specConfirm({ add, modify, delete: deletedRows }) {
      const newLines = await newDtlHandler(kind, bill, add, t)
      if (!newLines) return false
      const storedLines = await fetchStoredLines(modify.map((row) => row.skuId))
      const upd = modify.flatMap((row) => {
        const line = storedLines.find(({ id }) => id === row.id) ?? storedLines.find(({ skuId }) => skuId === row.skuId)
        return line ? [setQty(line, row.qty)] : []
      })
      return () => confirm({ add: newLines, upd, del: deletedRows as SaleLine[], way: 'grid' }, 'specSaveEnd')
    },

    async fastConfirm(rows) {
      const changes = await changesFromScans(rows)
      return changes ? () => confirm(changes, 'fastSaveEnd') : false
    },

    getProductLines: async (code) =>
      bill.id
        ? (await fetchLines(kind, bill.id, 0, code, 999)).items.map((line) => ({ ...line, qty: qtyOf(line) }))
        : [],

    async getDtlQty({ skuId }) {
      if (!bill.id) return undefined
      try {
        const lines = await linesOfSku(skuId)
        return lines.length ? lines.reduce((sum, line) => FLOAT_CALC.add(sum, qtyOf(line)), 0) : undefined
      } catch (error) {
        showError(error)
      }
    },
  })

  /** The chain may sell half metres, so quantities have decimals. */
  const decimals = () => Number(bill.parameters.values.Sys0001) || 0
  const batchSetting = () => ({
    billType: kind.billType,
    billId: bill.id,
    ouId: bill.header.stockOuId,
    ouName: bill.header.stockOuName,
    stockId: bill.header.stockId,
    stockName: bill.header.stockName,
    isAdd: !!kind.takesNewBatches,
    replacesAll: true,
    decimals: decimals(),
  })

  return {
    handleSave,
    batchSetting,
    hasSource,

    async handleAddGoods() {
      if (!(await mayAdd(bill))) return
      const { header } = bill
      if (hasSource()) return void (await openSource())
      await entries.openAddDetail({
        productId: '',
        totalQty: bill.totalQty,
        emitKey: 'specSave',
        decimals: decimals(),
        isPassBatchAndUniqueVerify: !movesStock(kind),
        httpParams: {
          id: bill.id,
          outOuId: header.stockOuId,
          outStockId: header.stockId,
          inOuId: '',
          inStockId: '',
          productCode: '',
          billType: kind.billType,
          isCheckIsCombine: true,
          isCheckIsServiceCategory: true,
        },
      })
    },

    async openScanPage() {
      if (!(await mayAdd(bill)) || !(await mayTakePieces())) return
      linesBySku.clear()
      const { stockOuId, stockId } = bill.header
      await entries.openScanPage({
        emitKey: 'fastSave',
        decimals: decimals(),
        showDtlQtyIsShow: !!bill.id,
        isCachingData: true,
        isCombinedProduct: true,
        isServiceProduct: true,
        outOuId: stockOuId,
        isScanValite: true,
        isRecordableQty: hasSource(),
        inventoryStatus: kind.inventoryStatus ?? [1, 2, 3, 4],
        ...(movesStock(kind) && {
          hasUnique: true,
          uniqueByMode: true,
          batchConfig: batchSetting(),
          ...(kind.scansOwnStock && { stockId }),
        }),
      })
    },
  }
}
