import { showError } from '@/api'
import { FLOAT_CALC } from '@/common'
import { withLoading } from '@/platform'
import type { RfidConfig } from '@/scan'
import type { BatchSetting, ScanPageQuestion, AddGoodsQuestion } from '../questions/keys'
import type { Bill, BillHeader } from '../bill/kind'
import type { BillLine, LineChanges } from '../lines/line'
import { asLoaded } from '../lines/asLoaded'
import { lineOfBatch } from '../lines/lineOfBatch'
import { lastCodes, uniqueEntries } from '../lines/uniqueCodes'
import { autoAdjust } from './autoAdjust'
import { askToRecount } from './askToRecount'
import { codesOfBill, newPieces, tagsIn } from './newPieces'
import { retailPriceHandler } from './retailPrice'
import { useEntries } from './useEntries'
import { usePipeline, type Step } from './usePipeline'
import { useStockCheck, type StockOptions, type StockQuestion } from './useStockCheck'
import type { AskUser } from './useTips'
import type { useSource } from './useSource'

/** The organisation that owns the goods, and the warehouse where they lie. */
export interface Place {
  ouId: number | ''
  ouName?: string
  stockId: number | ''
  stockName?: string
}

/** How goods get onto one kind of bill. Fields are left out for what this kind doesn't have. */
export interface GoodsRules {
  /** Names the kind in the back end's checks. */
  billType: number
  place: () => Place
  /** Returns a line with this quantity, and all that is calculated from it. */
  withQty: (line: BillLine, qty: number) => BillLine
  /** Fields of new lines beside their goods. */
  mark?: () => object
  /** Scanned goods don't keep the discount with which they were found; pieces read by RFID do, unless it is 0. */
  scansAtFullPrice?: boolean
  /** The bill's lines of a product, or of one barcode. */
  linesOf: (code: string, isBarcode: boolean) => Promise<BillLine[]>
  /** The bill's own stock check. Bills that bring goods in have none. */
  stockCheck?: { url: string | StockQuestion; hasBatch?: boolean; movesGoods?: boolean }
  /** Goods may come in a batch that the warehouse doesn't know yet. */
  takesNewBatches?: boolean
  /** Run before the stock check. */
  checks?: Step[]
  gate?: () => Promise<boolean>
  source?: ReturnType<typeof useSource>
  /** Sets all quantities to 0, for bills that take more than their source has. */
  clearQty?: () => Promise<unknown>
  addDetail: () => Omit<AddGoodsQuestion, 'productId' | 'totalQty'>
  scanPage: (batchConfig: BatchSetting) => ScanPageQuestion
  rfid?: Omit<RfidConfig, 'billCode'>
}

/** The way of goods onto a bill: by hand, by scan, by RFID, or as batches of a line. */
export function useGoods<H extends BillHeader>(bill: Bill<H>, askUser: AskUser, rules: GoodsRules) {
  const { billType, place, withQty, stockCheck, source } = rules
  const newLine = (row: object, qty: number) => withQty({ ...(row as BillLine), ...rules.mark?.() }, qty)

  const askForStock = useStockCheck(askUser, {
    url: '',
    ...stockCheck,
    body: ({ add = [], upd = [], del = [] }) => ({
      id: bill.id,
      outOuId: place().ouId,
      outStockId: place().stockId,
      dtlCreateDtoList: add,
      dtlUpdateDtoList: upd,
      dtlDeleteDtoList: del.map((line) => line.id),
    }),
    async adjust(shortages, changes) {
      const codedLines = (changes.add ?? []).filter((line) => line.uniqueCodes?.length)
      let onBill: Set<string> | undefined
      try {
        // All lines are needed: a reduced one loses as many codes as pieces, even if it isn't loaded yet.
        await bill.loadAll()
        const loadCodes = () => codesOfBill(codedLines, bill.header.billCode, billType)
        if (bill.id && codedLines.length) onBill = await withLoading(bill.t('loading', '加载中'), loadCodes)
      } catch (error) {
        showError(error)
        return
      }
      const originQtyById = new Map(bill.lines.map((line) => [line.id, line.originQty]))
      const rows = shortages.map((row) => ({ ...row, originQty: originQtyById.get(row.id) }))
      const { giveUps, ...adjustedChanges } = autoAdjust(rows, changes, { qtyKey: bill.kind.qtyKey, withQty, onBill })
      const { uniqueDel: goneCodes = [] } = changes
      const uniqueDel = [
        ...goneCodes,
        ...lastCodes([...bill.lines, ...shortages], giveUps, goneCodes, bill.kind.codesKey),
      ]
      await bill.saveData({
        ...adjustedChanges,
        tags: changes.tags,
        uniqueAdd: uniqueEntries([...adjustedChanges.add, ...adjustedChanges.upd], bill.id),
        uniqueDel,
      })
    },
  })
  const checkStock = async (changes: LineChanges, options?: StockOptions) =>
    !stockCheck || askForStock(changes, options)

  const { confirm, handleSave, saveFirst } = usePipeline(
    bill,
    [...(rules.checks ?? []), async (changes) => (!bill.id && !changes.add?.length) || checkStock(changes)],
    { gate: rules.gate },
  )

  /** The bill's lines of one SKU. A barcode may also stand for other SKUs. */
  const linesOfSku = async ({ skuId, barcode }: Pick<BillLine, 'skuId' | 'barcode'>) =>
    (await rules.linesOf(barcode, true)).filter((line) => line.skuId === skuId)

  /** New lines with their codes, which travel on them as well. */
  const withCodes = (add: BillLine[]): LineChanges => ({ add, uniqueAdd: uniqueEntries(add, bill.id) })

  const entries = useEntries(bill, {
    async specConfirm({ add, modify, delete: gone }) {
      await retailPriceHandler(place().ouId, add, modify)
      const toLines = (rows: typeof add) => rows.map((row) => newLine(row, row.qty))
      const changes = { add: toLines(add), upd: toLines(modify), del: gone as BillLine[], way: 'grid' } as const
      return () => confirm(changes, 'specSaveEnd')
    },

    async fastConfirm(rows) {
      await retailPriceHandler(place().ouId, rows)
      const lines = rows.map((row) =>
        newLine(
          {
            ...row,
            id: 0,
            batchNo: row.batchNo ?? '',
            uniqueCodes: row.productUniqueCode,
            ...(rules.scansAtFullPrice && { discount: 1 }),
          },
          Number(row.qty),
        ),
      )
      return () => confirm({ ...withCodes(lines), areScans: true }, 'fastSaveEnd')
    },

    async rfidConfirm(rows) {
      const pieces = await newPieces(rows, bill.header.billCode, billType)
      const lines = pieces.map((row) =>
        newLine({ ...row, ...(rules.scansAtFullPrice && { discount: Number(row.discount) || 1 }) }, row.qty),
      )
      return () => confirm({ ...withCodes(lines), tags: tagsIn(rows) }, 'fastSaveEnd')
    },

    async batchConfirm({ data, modifyItem }) {
      if (!modifyItem) return false
      const line = modifyItem as BillLine
      const skuLines = asLoaded(bill.kind, await linesOfSku(line))
      const lines = data.map((batch) => {
        const { billId, batchNo, productionDate, expirationDate, nowQty } = batch
        const { id = 0, originQty = 0 } = lineOfBatch(skuLines, line, batch) ?? {}
        // The user's choice didn't include the pieces of a line that isn't loaded yet.
        const unseenQty = billId || bill.lines.some((other) => other.id === id) ? 0 : originQty
        const remark = batchNo === line.batchNo ? line.remark : ''
        return withQty(
          {
            ...{ ...line, id, originQty, batchNo, productionDate, expirationDate, remark },
            // Incoming goods may have a batch that nobody has had before.
            ...(rules.takesNewBatches && { isAdd: true }),
          },
          FLOAT_CALC.add(nowQty, unseenQty),
        )
      })
      const changes = {
        add: lines.filter((each) => !each.id),
        upd: lines.filter((each) => each.id),
        del: lines.some((each) => each.id === line.id) ? [] : [line],
      }
      return () => bill.saveData(changes)
    },

    scanValidater: source?.validate,

    async getProductLines(code) {
      const lines = await rules.linesOf(code, false)
      return lines.map((line) => ({ ...line, qty: Number(line[bill.kind.qtyKey]) }))
    },

    async getDtlQty({ skuId, barcode }) {
      if (!bill.id) return undefined
      try {
        return (await linesOfSku({ skuId, barcode }))[0]?.[bill.kind.qtyKey] as number | undefined
      } catch (error) {
        showError(error)
      }
    },
  })

  /**
   * Whether all goods that count by number are complete. A line with room for more, or a piece with a code, shows that
   * somebody is counting.
   */
  function isFilled(lines: BillLine[], { hasMore }: NonNullable<typeof source>) {
    const hasPieces = (line: BillLine) => Number(line[bill.kind.qtyKey]) > 0
    return (
      lines.some((line) => !line.uniqueMgt && hasPieces(line)) &&
      !lines.some((line) => (line.uniqueMgt ? hasPieces(line) : hasMore(line.skuId, hasPieces(line))))
    )
  }

  /** Whether pieces may be scanned. A bill that was created with all its pieces would count each of them twice. */
  async function mayTakePieces() {
    // Without a source there is no quantity to reach.
    if (!source?.exists()) return true
    if (!(await source.load())) return false
    if (!rules.clearQty || !bill.totalQty) return true
    try {
      if (!source.isUsedUp() && !isFilled(await bill.loadAll(), source)) return true
    } catch (error) {
      showError(error)
      return false
    }
    if (!(await askToRecount(bill, rules.clearQty, async () => true))) return false
    return !!bill.totalQty || source.load()
  }

  const batchSetting = () => ({ billType, billId: bill.id, ...place(), isAdd: !!rules.takesNewBatches })

  return {
    handleSave,
    saveFirst,
    checkStock,
    batchSetting,

    async openAddDetail() {
      if (await saveFirst())
        await entries.openAddDetail({
          productId: '',
          totalQty: bill.totalQty,
          emitKey: 'specSave',
          ...rules.addDetail(),
        })
    },

    async openScanPage() {
      if (!(await saveFirst()) || !(await mayTakePieces())) return
      await entries.openScanPage({
        emitKey: 'fastSave',
        showDtlQtyIsShow: !!bill.id,
        isCachingData: true,
        isCombinedProduct: true,
        isServiceProduct: true,
        ...rules.scanPage(batchSetting()),
      })
    },

    async openRfidScan() {
      if (!rules.rfid || !bill.isModifiable || !(await entries.mayReadRfid())) return
      if (!(await saveFirst()) || !(await mayTakePieces())) return
      await entries.openRfidScan({ billCode: bill.header.billCode!, ...rules.rfid })
    },
  }
}
