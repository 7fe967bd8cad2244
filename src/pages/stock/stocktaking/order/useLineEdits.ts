import { reactive } from 'vue'
import { showError } from '@/api'
import { tellBatchIsThere, type ProductGroup } from '@/bills/lines'
import { systemParamsForScan } from '@/bills/questions'
import { FLOAT_CALC, patch } from '@/common'
import { isByCodes, uniqueModeIn } from '@/scan'
import {
  changeOrderLines,
  lineKey,
  linesOfSkus,
  withDifference,
  type CountedLine,
  type LineChange,
  type Order,
} from '@/stocktaking'

function changeOf(line: CountedLine): LineChange {
  const where = lineKey({ skuId: line.skuId, batchNo: line.storedBatchNo })
  if (line.rowStatus === 'del') return { remove: where }
  const { batchNo, productionDate, expirationDate, productUniqueCode } = line
  const batch = batchNo === line.storedBatchNo ? {} : { batchNo, productionDate, expirationDate }
  return { set: { ...withDifference(line.firstQty, line.invQty), productUniqueCode, ...batch }, where }
}

/** Changes made by hand on the order's cards: each is written to the device at once. */
export function useLineEdits(order: Order) {
  const { t } = order
  const lines = () => order.lines as CountedLine[]
  const edits = reactive({ failed: false, write, qtyEdit, delUnique, countsByCodes, batchModify, batchChanged })

  async function writeMarked() {
    const marked = lines().filter((line) => line.rowStatus)
    const writtenByLine = new Map(marked.map((line) => [line, JSON.stringify(changeOf(line))]))
    try {
      await changeOrderLines(order.header.billCode, marked.map(changeOf))
      edits.failed = false
    } catch (error) {
      // The line stays marked, and is saved with the next change.
      edits.failed = true
      return showError(error)
    }
    for (const line of marked) {
      // Changed again meanwhile: that change comes after this one.
      if (line.rowStatus === 'del' || writtenByLine.get(line) !== JSON.stringify(changeOf(line))) continue
      delete line.rowStatus
      line.storedBatchNo = line.batchNo
    }
    const deletedLines = marked.filter((line) => line.rowStatus === 'del')
    if (deletedLines.length) {
      order.lines = lines().filter((line) => !deletedLines.includes(line))
      order.totalCount -= deletedLines.length
    }
    order.isDtlModify = lines().some((line) => line.rowStatus)
  }

  let writing = Promise.resolve()
  /** Answers whether the device has all changes now. */
  async function write() {
    await (writing = writing.then(writeMarked))
    return !edits.failed
  }

  function qtyEdit(line: CountedLine, firstQty: number) {
    patch(line, withDifference(firstQty, line.invQty))
  }

  function changeQty(line: CountedLine, firstQty: number) {
    order.totalQty = FLOAT_CALC.add(order.totalQty, FLOAT_CALC.subtract(firstQty, line.firstQty || 0))
    qtyEdit(line, firstQty)
    line.rowStatus = 'upd'
  }

  function delUnique({ unique, row }: { unique: string; row: CountedLine }) {
    if (!order.isModifiable) return undefined
    row.productUniqueCode = row.productUniqueCode.filter((code) => code !== unique)
    changeQty(row, Math.max(Number(row.firstQty) - 1, 0))
    return write()
  }

  /**
   * Whether these goods can only be scanned. Otherwise a line may also have pieces without codes, and only those can be taken
   * off by hand. In a cellar without a network, the chain's settings are read from the device.
   */
  function countsByCodes(line: CountedLine) {
    const { ready, values } = order.parameters
    const mode = uniqueModeIn(ready ? values : (systemParamsForScan.get() ?? {}))
    return isByCodes(line, [], mode)
  }

  /** Gives every line of a product the same quantity. Pieces that are known by their codes stay counted. */
  function batchModify({ skuList }: Pick<ProductGroup, 'skuList'>, firstQty: number) {
    if (!order.isModifiable) return undefined
    for (const line of skuList as CountedLine[])
      if (!countsByCodes(line)) changeQty(line, Math.max(firstQty, line.productUniqueCode.length))
    return write()
  }

  /** A line has got another batch. If the order already has a line with this batch, shown or not, it must not be overwritten. */
  async function batchChanged() {
    try {
      for (const line of lines().filter((other) => other.batchNo !== other.storedBatchNo)) {
        const known = await linesOfSkus(order.header.billCode, '', [line.skuId])
        if (!known.some((other) => other.batchNo === line.batchNo)) continue
        line.batchNo = line.storedBatchNo
        await tellBatchIsThere(t)
      }
      await write()
    } catch (error) {
      showError(error)
    }
  }

  return edits
}

export type LineEdits = ReturnType<typeof useLineEdits>
