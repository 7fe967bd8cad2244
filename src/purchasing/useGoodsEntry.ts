import { call, showError } from '@/api'
import { hasBatches, mayMakeBatches } from '@/batches'
import { tagsIn, useEntries, withoutCodes } from '@/bills/goods'
import {
  asLoaded,
  isOfSameSource,
  lineOfBatch,
  type BillLine,
  type ProductGroup,
  type SkuFields,
  type UniqueCode,
} from '@/bills/lines'
import { hasWarehouse } from '@/bills/review'
import type { BatchAnswer, BatchQuantity, PriceName, ScanRow, AddedGoods } from '@/bills/questions'
import { DEEP_CLONE, FLOAT_CALC } from '@/common'
import { dialogs, events, toast, usePage, withLoading } from '@/platform'
import type { RfidRow } from '@/scan'
import { batchSetting, hasCodes, scanRequest, specConfig } from './goodsRequests'
import { purchaseTarget } from './kept'
import { done } from './kinds/result'
import { codesOn, linesOfProduct, path } from './purchaseBill'
import { quantity, type PurchaseLine } from './purchaseLines'
import { pagesOf } from './pagesOf'
import type { Purchase } from './usePurchase'

/** The names by which users know goods. They aren't sent, but shown with a refusal, which only has barcodes. */
const goodsNames = (row: Partial<SkuFields> & { specName?: unknown; colorName?: unknown; sizeName?: unknown }) => ({
  barcode: row.barcode,
  productCode: row.productCode,
  productName: row.productName,
  // A scan returns colour and size as one text, the grid as two.
  specValueName: String(row.specName ?? [row.colorName, row.sizeName].filter(Boolean).join(' / ')),
})

/** Pieces as a line save takes them. They bring no price: a line keeps its own, and a new one gets the supplier's. */
const scannedLine = (row: Pick<ScanRow, 'skuId' | 'qty'> & Partial<ScanRow>, hasCodes: boolean) => {
  const { skuId, productId, barcode, batchNo, qty, productUniqueCode } = row
  return {
    ...goodsNames(row),
    id: 0,
    skuId,
    productId,
    barCode: barcode,
    batchNo: batchNo ?? '',
    qty: Number(qty),
    ...(hasCodes && { productUniqueCodes: productUniqueCode ?? [], uniqueCodes: productUniqueCode }),
  } as PurchaseLine
}

/** A cell of the grid as a line save takes it. */
const gridLine = (row: AddedGoods & Partial<Record<PriceName, number | string>>) => {
  const { id = 0, skuId, productId, barcode, batchNo, qty, originQty } = row
  const { price, discount, settlementPrice, settlementAmount } = row
  return {
    ...goodsNames(row),
    id,
    skuId,
    productId,
    barCode: barcode,
    batchNo: batchNo ?? '',
    qty,
    originQty,
    price: String(price ?? ''),
    discount: String(discount ?? 1),
    settlementPrice: String(settlementPrice ?? ''),
    settlementAmount: String(settlementAmount ?? ''),
  } as PurchaseLine
}

/**
 * The line for each chosen batch: the line that already has this batch, else a line of the same source that has no
 * batch yet, else a new line. `unseen` are lines that the page hasn't loaded yet. A line whose pieces have all moved to
 * other lines is left empty.
 */
export function batchLines({ data, modifyItem }: BatchAnswer, lines: BillLine[], unseen: BillLine[] = []): BillLine[] {
  const line = modifyItem as BillLine
  const sameSourceLines = lines.filter(isOfSameSource(line))
  const chosenBatches = data.filter((batch) => batch.nowQty > 0)
  const lineOf = (batch: BatchQuantity) => lineOfBatch([...sameSourceLines, ...unseen], line, batch)
  const usedLineIds = new Set(chosenBatches.map((batch) => lineOf(batch)?.id))
  // The line that was opened is the first to take another batch: or its pieces would stand in the bill twice.
  const freeLineIds = [...sameSourceLines]
    .sort((one, other) => Number(other.id === line.id) - Number(one.id === line.id))
    .filter((other) => !usedLineIds.has(other.id) && (!other.batchNo || other.id === line.id))
    .map((other) => other.id)
  const rows = chosenBatches.map((batch) => {
    const { billId, batchNo, productionDate, nowQty } = batch
    const existingLine = lineOf(batch)
    if (existingLine && unseen.includes(existingLine)) {
      // If the batch doesn't name its line, the chosen quantity doesn't include the pieces that the line already has.
      const uncountedQty = billId === existingLine.id ? 0 : Number(existingLine.qty)
      return {
        ...existingLine,
        batchNo,
        productionDate,
        ...quantity(existingLine, FLOAT_CALC.add(nowQty, uncountedQty)),
      }
    }
    const id = existingLine?.id ?? freeLineIds.shift() ?? 0
    // Pieces of another line may have had another price.
    const lineBefore = sameSourceLines.find((other) => other.id === id)
    const pricedLine = lineBefore ?? line
    return {
      ...pricedLine,
      id,
      originQty: lineBefore?.originQty ?? 0,
      batchNo,
      productionDate,
      ...quantity(pricedLine, nowQty),
    }
  })
  const isLineEmptied = rows.length > 0 && !rows.some(({ id }) => id === line.id)
  return [...rows, ...(isLineEmptied ? [{ ...line, ...quantity(line, 0) }] : [])].sort(
    (one, other) => Number(!one.id) - Number(!other.id),
  )
}

/** How goods get onto a purchase bill: by scan, by RFID, and spread over batches. */
export function useGoodsEntry(purchase: Purchase) {
  const { bill, kind, state, mayChange, mayTakeMore, saveLines } = purchase
  const page = usePage()
  const { t } = bill

  /**
   * Lines of the same goods that the page hasn't loaded yet. Without them, pieces of their batches would get a new
   * line, and count twice.
   */
  async function unseenLines({ skuId, productCode }: BillLine) {
    if (bill.lines.length >= bill.totalCount) return []
    const lines = await linesOfProduct(kind, bill.id, productCode!)
    return asLoaded(
      bill.kind,
      lines.filter((line) => line.skuId === skuId && !bill.lines.some(({ id }) => id === line.id)),
    )
  }

  /** Scanned pieces for the bill. They have the discount of their line, or they would cost nothing. An arrival only counts them. */
  async function scannedLines(rows: Parameters<typeof scannedLine>[0][]) {
    const lines = rows.map((row) => scannedLine(row, hasCodes(bill)))
    if (kind.scan === 'plain') return lines
    const hasLoadedLine = ({ skuId }: BillLine) => bill.lines.some((line) => line.skuId === skuId)
    const billLines = lines.every(hasLoadedLine) ? bill.lines : await bill.loadAll()
    return lines.map((line) => ({
      ...line,
      // 0 would give the goods away, and a masked one is no number.
      discount: Number(billLines.find(({ skuId }) => skuId === line.skuId)?.discount) || 1,
    }))
  }

  /** An RFID reader also reads pieces on the shelves. The service would refuse all pieces because of one of them. */
  async function withoutForeignRows(rows: RfidRow[]) {
    if (!bill.header.sourceBillNo) return rows
    const skuIdsOnBill = new Set((await bill.loadAll()).map(({ skuId }) => skuId))
    const others = rows.filter(({ skuId }) => !skuIdsOnBill.has(skuId))
    if (others.length) toast(t('tagsNotOnSource', '{0} 个标签不在来源单中，没有计入', tagsIn(others).length))
    return rows.filter((row) => !others.includes(row))
  }

  const entries = useEntries(bill, {
    specConfirm({ add, modify, delete: deletedLines }) {
      const rows = (lines: typeof add) => lines.map(gridLine)
      return async () => {
        const isSaved =
          (!add.length && !modify.length) || (await saveLines({ add: rows(add), upd: rows(modify), way: 'grid' }))
        if (isSaved && (!deletedLines.length || (await bill.saveData({ del: rows(deletedLines) }))))
          events.emit('specSaveEnd')
      }
    },
    async fastConfirm(rows) {
      const add = await scannedLines(rows)
      return async () => (await saveLines({ add, areScans: true, way: 'scan' })) && events.emit('fastSaveEnd')
    },
    async rfidConfirm(rows) {
      const acceptedRows = await withoutForeignRows(rows)
      // A tag is read again and again: what the bill has already counts no second time.
      const pieces = acceptedRows.length ? withoutCodes(acceptedRows, await codesOn(kind, bill.id)) : []
      if (!pieces.length && acceptedRows.length === rows.length) toast(t('no_rfid_data_add', '暂无对应RFID数据可添加'))
      const add = await scannedLines(pieces.map((row) => ({ ...row })))
      return async () =>
        (!add.length || (await saveLines({ add, way: 'scan', tags: tagsIn(rows) }))) && events.emit('fastSaveEnd')
    },
    getProductLines: async (code) =>
      (await linesOfProduct(kind, bill.id, code)).map((line) => ({ ...line, qty: Number(line.qty) })),
    async batchConfirm(answer) {
      const line = answer.modifyItem as BillLine | undefined
      if (!line) return false
      const upd = batchLines(answer, bill.lines, await unseenLines(line))
      // Emptied in the same save, so that no piece stands in the bill twice, however this ends.
      const isLineEmptied = upd.some(({ id, qty }) => id === line.id && !Number(qty))
      return async () =>
        (await saveLines({ upd })) && isLineEmptied && bill.saveData({ del: [{ ...line, qty: 0, originQty: 0 }] })
    },
  })

  return {
    batchSetting: () => batchSetting(purchase),
    /** Adds lines of the source if the bill has one, otherwise goods. */
    async addDtl() {
      if (!(await mayTakeMore())) return
      if (kind.source && (bill.header.sourceBillNo || !kind.takesGoods)) {
        // A bill made from another one may have no warehouse yet, and its sources can't be searched without one.
        if (kind.save.checks.includes('stock') && !hasWarehouse(bill)) return purchase.goMore()
        await page.openWith(purchaseTarget, { ...bill.header }, `/${pagesOf(kind).source}?adds=1`)
      } else await entries.openAddDetail(specConfig(purchase))
    },
    async editProduct({ productId: id, productCode, productName }: ProductGroup) {
      if (await mayTakeMore()) await entries.openAddDetail(specConfig(purchase, { id, productCode, productName }))
    },
    async scan() {
      if (!(await mayTakeMore()) || !(await purchase.mayTakePieces())) return
      await entries.openScanPage({
        emitKey: 'fastSave',
        isCachingData: true,
        ...scanRequest(purchase),
      })
    },
    async rfidScan() {
      if (!(await entries.mayReadRfid()) || !(await mayTakeMore()) || !(await purchase.mayTakePieces())) return
      await entries.openRfidScan({ billCode: bill.header.billCode!, billType: kind.rfidType!, emitKey: 'rfidSave' })
    },

    /** Whether all goods that still need a batch can get the same one. Only possible if it may be a new one. */
    mayUnify: () =>
      mayMakeBatches(batchSetting(purchase)) &&
      hasBatches(bill.parameters.values) &&
      (bill.lines.length < bill.totalCount || bill.lines.some((line) => line.lotMgt && !line.batchNo)),
    /** Gives this batch to all of these lines. A search must have ended before. */
    async uniformLotNumber(batchNo: string, productionDate: string) {
      const lines = (await bill.loadAll()).filter((line) => line.lotMgt && !line.batchNo)
      if (!lines.length) return toast(t('noLinesWithoutBatch', '暂无录入批次号明细'))
      state.productionDate = productionDate
      const isSaved = await saveLines({ upd: lines.map((line) => ({ ...DEEP_CLONE(line), batchNo })) })
      state.productionDate = ''
      return isSaved
    },

    async removeCode({ id, productUniqueCode }: UniqueCode, lines: BillLine[]) {
      if (
        !(await mayChange()) ||
        !(await dialogs.destroy(t('removeCode', '从单据中删除唯一码 {0}？', productUniqueCode), t('Delete', '删除')))
      )
        return
      try {
        await withLoading(t('Saving2', '保存中'), async () => {
          const ids = new URLSearchParams({ [kind.codes!.idKey]: String(bill.id), Ids: String(id) })
          done(await call.delete(kind.service, `${path(kind, 'DeleteUniqueDtl')}?${ids}`))
        })
      } catch (error) {
        showError(error)
      }
      // One of the lines gets a piece less.
      await bill.loadOwn({ upd: lines.map((line, at) => ({ ...line, qty: Number(line.qty) - (at ? 0 : 1) })) })
    },
  }
}

export type GoodsEntry = ReturnType<typeof useGoodsEntry>
