import { FLOAT_CALC } from '@/common'
import type { BillLine, LineChanges, QtyKey } from '../lines/line'
import { isOfSameSource } from '../lines/source'

/** A line that needs more than the stock has, as a stock check returns it: saved and new pieces counted together. */
export interface Shortage extends BillLine {
  invQty: number
}

interface Adjustment {
  qtyKey: QtyKey
  /** Returns the line with this quantity, and all that is calculated from it. */
  withQty: (line: BillLine, qty: number) => BillLine
  /** The unique codes that the bill has already: scanned once more, they are no new pieces. */
  onBill?: Set<string>
}

export interface Adjusted extends LineChanges {
  add: BillLine[]
  upd: BillLine[]
  del: BillLine[]
  /** How many saved unique codes of a SKU must go. */
  giveUps: { skuId: number; qty: number }[]
}

/**
 * A bill may hold a SKU in several batches; then the batch decides which line is meant. For an unsaved line the check
 * doesn't know the source.
 */
const isSame = (row: BillLine) => (line: BillLine) =>
  line.skuId === row.skuId &&
  (!line.batchNo || row.batchNo === undefined || line.batchNo === row.batchNo) &&
  (!row.id || isOfSameSource(row)(line))

/**
 * New lines from other orders share a batch's stock: they get what the short line leaves. A check may count them all
 * together, and then returns more than that line needs.
 */
function shareOut(row: Shortage, shortLine: BillLine, add: BillLine[], { qtyKey, withQty }: Adjustment) {
  const isOthers = (line: BillLine) =>
    line.skuId === row.skuId && (line.batchNo || '') === (row.batchNo || '') && !isOfSameSource(shortLine)(line)
  if (!add.some(isOthers)) return { row, add }
  const invQty = Math.min(row.invQty, Number(shortLine[qtyKey] ?? 0))
  let remainingQty = Math.max(FLOAT_CALC.subtract(row.invQty, invQty), 0)
  const shared = add.flatMap((line) => {
    if (!isOthers(line)) return [line]
    const wantedQty = Number(line[qtyKey] ?? 0)
    const qty = Math.min(wantedQty, remainingQty)
    remainingQty = FLOAT_CALC.subtract(remainingQty, qty)
    const codes = line.uniqueCodes && { uniqueCodes: line.uniqueCodes.slice(0, qty) }
    return qty ? [qty === wantedQty ? line : { ...withQty(line, qty), ...codes }] : []
  })
  return { row: { ...row, invQty }, add: shared }
}

/** Shortages and changes without the pieces that the bill already has, which would take the place of new pieces. */
function withoutKnown(
  rows: Shortage[],
  { add = [], upd }: LineChanges,
  { qtyKey, withQty, onBill = new Set() }: Adjustment,
) {
  const isKnown = (code: string) => onBill.has(code)
  const timesKnown = (line?: BillLine) => line?.uniqueCodes?.filter(isKnown).length ?? 0
  const qtyWithout = (line: BillLine, pieces: number) => Number(line[qtyKey] ?? 0) - pieces
  return {
    upd,
    shortages: rows.map((row) => {
      const pieces = timesKnown(add.find(isSame(row)))
      const qty = qtyWithout(row, pieces)
      return pieces ? { ...row, [qtyKey]: qty, invQty: Math.min(row.invQty, qty) } : row
    }),
    add: add.flatMap((line) => {
      const pieces = timesKnown(line)
      if (!pieces) return [line]
      const qty = qtyWithout(line, pieces)
      return qty > 0 ? [{ ...withQty(line, qty), uniqueCodes: line.uniqueCodes!.filter((code) => !isKnown(code)) }] : []
    }),
  }
}

/** Cuts changes to what is in stock: goods that are out of stock are removed, others lowered. */
export function autoAdjust(rows: Shortage[], changes: LineChanges, adjustment: Adjustment): Adjusted {
  const { qtyKey, withQty } = adjustment
  // A check may name the quantity "qty", whatever the bill calls it.
  const named = rows.map((row) => ({ ...row, [qtyKey]: row[qtyKey] ?? row.qty }))
  const { shortages, ...fresh } = withoutKnown(named, changes, adjustment)
  let { add, upd = [] } = fresh
  const del = [...(changes.del ?? [])]
  const giveUps: Adjusted['giveUps'] = []
  const qtyOf = (line?: BillLine) => Number(line?.[qtyKey] ?? 0)

  for (const shortage of shortages) {
    const isIt = isSame(shortage)
    // New lines of two orders may have one batch: then their pieces tell them apart.
    const matchingLines = add.filter(isIt)
    const exactMatch = matchingLines.find((line) => qtyOf(line) === qtyOf(shortage))
    const newLine = exactMatch ?? matchingLines[0]
    const sameSourceLines = new Set(newLine && matchingLines.filter(isOfSameSource(newLine)))
    // A bill made of two orders has a SKU on two lines: only the id tells them apart.
    const isSaved = (line: BillLine) => (shortage.id ? line.id === shortage.id : isIt(line))
    const changedLine = upd.find(isSaved)
    const sharingLine = shortage.id ? (changedLine ?? shortage) : !exactMatch && newLine
    const { row, add: shared } = sharingLine ? shareOut(shortage, sharingLine, add, adjustment) : { row: shortage, add }
    add = shared
    const otherChanges = {
      add: add.filter((line) => !sameSourceLines.has(line)),
      upd: upd.filter((line) => !isSaved(line)),
    }
    // New pieces of a saved line are cut first, then its saved pieces.
    const savedQty = FLOAT_CALC.subtract(qtyOf(changedLine ?? row), qtyOf(newLine))
    // The check doesn't return what the bill had before.
    const rowWithOriginQty = { ...row, originQty: changedLine?.originQty ?? row.originQty ?? savedQty }
    const cutToStock = (line: BillLine, codeCount: number) => ({
      ...withQty(line, row.invQty),
      ...(newLine?.uniqueCodes && { uniqueCodes: newLine.uniqueCodes.slice(0, codeCount) }),
    })

    if (row.invQty <= 0) {
      ;({ add, upd } = otherChanges)
      if (row.id) del.push(rowWithOriginQty)
    } else if (!row.id) {
      add = add.map((line) => (line === newLine ? { ...cutToStock(line, row.invQty), remark: '' } : line))
    } else {
      if (row.uniqueMgt && savedQty > row.invQty) giveUps.push({ skuId: row.skuId, qty: savedQty - row.invQty })
      add = otherChanges.add
      upd = [...otherChanges.upd, cutToStock(changedLine ?? rowWithOriginQty, Math.max(row.invQty - savedQty, 0))]
    }
  }
  return { ...changes, add, upd, del, giveUps }
}
