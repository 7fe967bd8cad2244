import { shallowReactive, watch } from 'vue'
import { retailPriceHandler } from '@/bills/goods'
import type { ScanQuestion } from '@/bills/questions'
import { FLOAT_CALC } from '@/common'
import type { CountedScan } from '@/localdb'
import { device } from '@/platform'
import { isShared, type CodeRules } from '@/scan'
import { findUniqueInOtherZones } from '@/stocktaking'
import { checkGoods, unitOf } from './checks'
import { addUnit, removeUnit, tooMany, totalOf, withLine, type Line, type Sku, type Unit } from './lines'
import type { Preferences } from './preferences'
import { Refusal } from './refusal'
import type { ScanRequest } from './request'
import { useGoods } from './useGoods'
import type { useOpener } from './useOpener'
import type { Sheet } from './useSheet'
import { useSourceBill } from './useSourceBill'

interface Parts {
  request: ScanRequest
  preferences: Preferences
  sheet: Sheet
  opener: ReturnType<typeof useOpener>
  rules: () => Promise<CodeRules>
}

export type Counting = ReturnType<typeof useSheetCounting>

/**
 * Turns a scanned code into one piece more or less on the sheet. If it may not be counted, it fails with the reason and
 * changes nothing.
 */
export function useSheetCounting({ request, preferences, sheet, opener, rules }: Parts) {
  const { accumulation, isLocalDatabase, billCode, locationCode, outOuId, isRecordableQty, isScanValite } = request
  const { lines } = sheet
  const goods = useGoods(request, rules, () => preferences.isOnline)
  const source = useSourceBill(request)
  /** The pieces that the bill accepts on this page, by SKU, as it has last answered. Undefined if it gave no number. */
  const acceptedBySku = shallowReactive(new Map<number, number | undefined>())
  let lastQuestion = Promise.resolve()
  /** By line: the last quantity that was set by hand, and by how much it exceeds the accepted quantity. */
  const editsByLine = new Map<number, { added: number }>()
  watch(() => preferences.isOnline, goods.forgetRefusals)

  /** Adds the price from the chain's price system a moment after the line was added. */
  async function price({ key, skuId, retailPrice }: Line) {
    const priced = { skuId, retailPrice }
    await retailPriceHandler(outOuId, [priced]).catch(console.error)
    if (priced.retailPrice !== retailPrice)
      sheet.replaceLines(withLine(lines.value, key, () => ({ retailPrice: priced.retailPrice })))
  }

  async function record(unit: Unit, limit = Infinity): Promise<Line> {
    if (unit.isUnique && isLocalDatabase && locationCode && !unit.isReverse) {
      const found = await findUniqueInOtherZones(billCode, unit.code)
      // This zone's own lines are on the sheet, newer than their rows.
      if (found && found.locationCode !== locationCode) {
        throw new Refusal('OfflineScanLang6', '分区: {0} 已录入该唯一码, 不能重复录入', found.locationCode)
      }
    }
    const linesBefore = lines.value
    const change = unit.isReverse
      ? removeUnit(linesBefore, unit)
      : addUnit(linesBefore, unit, { accumulation, locationCode, limit })
    sheet.replaceLines(change.lines, 'scan', unit.scan)
    if (isLocalDatabase && preferences.isOnline && change.lines.length > linesBefore.length) void price(change.line)
    return change.line
  }

  /** Asks the bill and the source bill whether so many pieces of a SKU may be counted. */
  async function mayCount(
    { skuId, skuCode, barcode, productUniqueCode, batchNo }: Omit<ScanQuestion, 'newQty'>,
    newQty: number,
    always?: boolean,
  ) {
    const { recordableQty } = await opener.mayTake(
      { skuId, skuCode, barcode, newQty, ...(productUniqueCode && { productUniqueCode }), ...(batchNo && { batchNo }) },
      always,
    )
    acceptedBySku.set(
      skuId,
      recordableQty === undefined ? acceptedBySku.get(skuId) : FLOAT_CALC.add(recordableQty, newQty),
    )
  }

  return {
    record,
    mayCount,
    limitOf: source.limitOf,

    find: goods.find,

    /** Counts one scan, and returns the changed line. `newBatch` gets a piece whose batch must be made first. */
    async count(scan: CountedScan, sku: Sku, isReverse: boolean, newBatch: (unit: Unit) => void): Promise<Line> {
      const { code } = scan
      await sheet.ready()
      await sheet.know(sku.skuId)
      const unit = { ...unitOf(code, sku, request), isReverse, scan }
      checkGoods(unit, request, await rules())
      const limit = isReverse ? undefined : await source.limitOf(sku)
      const { skuId, skuCode, barcode, batchNo } = sku
      const productUniqueCode = unit.isUnique && !isReverse ? unit.code : undefined
      const newQty = FLOAT_CALC.add(totalOf(lines.value, skuId), isReverse ? -1 : 1)
      await mayCount({ skuId, skuCode, barcode, productUniqueCode, batchNo }, newQty)
      goods.remember(code, sku)
      if (!sku.batchNo || isShared(code, sku) || isReverse) return record(unit, limit)

      if (!request.batchConfig) throw new Refusal('productLanage1', '条码或唯一码：{0}不存在', code)
      const batched = await goods.withBatch(sku)
      if (batched) return record({ ...unit, sku: batched }, limit)
      // Without a network none can be made.
      if (!request.batchConfig.isAdd || (isLocalDatabase && !device.online)) {
        throw new Refusal('OfflineScanLang4', '批次 {0} 该仓库不存在，请到批次管理中维护', sku.batchNo)
      }
      newBatch(unit)
      throw new Refusal('batchNotMade', '批次 {0} 还没有建立，保存批次后计入', sku.batchNo)
    },

    /**
     * Sets a quantity by hand. It is shown at once. If the bill refuses it, only the added pieces are taken off again,
     * since other pieces may have been scanned meanwhile. If the same line is changed again, the last change decides
     * for the earlier ones, too.
     */
    async edit({ key, skuId, skuCode, barcode, batchNo, qty: qtyBefore }: Line, qty: number) {
      // If the line disappeared, the next one's "−" would move under the finger.
      if (!qty) throw new Refusal('takeOffByScan', '用“反扫描”扫一次，再取消勾选')
      const added = FLOAT_CALC.subtract(qty, qtyBefore)
      const pendingEdit = { added: FLOAT_CALC.add(editsByLine.get(key)?.added ?? 0, added) }
      editsByLine.set(key, pendingEdit)
      const cause = Math.abs(added) === 1 ? 'step' : 'input'
      const change = (by: number) =>
        sheet.replaceLines(
          withLine(lines.value, key, (line) => ({ qty: FLOAT_CALC.add(line.qty, by) })),
          cause,
        )
      change(added)
      try {
        await sheet.know(skuId)
        const over = FLOAT_CALC.subtract(totalOf(lines.value, skuId), await source.limitOf({ skuId, skuCode }))
        if (over > 0) {
          pendingEdit.added = over
          throw tooMany()
        }
        await mayCount({ skuId, skuCode, barcode, batchNo }, totalOf(lines.value, skuId))
      } catch (error) {
        if (editsByLine.get(key) !== pendingEdit) return
        change(-pendingEdit.added)
        throw error
      } finally {
        if (editsByLine.get(key) === pendingEdit) editsByLine.delete(key)
      }
    },

    /** The pieces that may still be counted of a line's SKU, where there is a known limit. */
    stillOpen({ skuId }: Line) {
      if (!isRecordableQty) return undefined
      const limit = source.limitBySku.get(skuId) ?? acceptedBySku.get(skuId)
      return limit === undefined ? undefined : FLOAT_CALC.subtract(Math.max(limit, 0), totalOf(lines.value, skuId))
    },

    /** Asks for `stillOpen` of a line from an earlier visit. For other lines, their scan has asked. */
    learnStillOpen(line: Line) {
      const { skuId, skuCode, barcode } = line
      if (!isRecordableQty || acceptedBySku.has(skuId)) return
      acceptedBySku.set(skuId, undefined)
      // One after another, since the first question may load the bill. If that fails, the others aren't asked.
      lastQuestion = lastQuestion.then(async () => {
        await source.limitOf(line)
        // For more pieces than it accepts, the bill would only refuse, without a number.
        await mayCount({ skuId, skuCode, barcode }, 0)
        // The bill may have failed to load its source, and would try again, behind a mask, for each further line.
        if (isScanValite && acceptedBySku.get(skuId) === undefined) throw new Error('The bill has no open quantities')
      })
      lastQuestion.catch(console.error)
    },
  }
}
