import type { BillLine, LineChanges, QtyKey } from '../line'

/** A line that wants more than there is, as a stock check gives it: saved and new pieces counted together. */
export interface Shortage extends BillLine {
  invQty: number
}

interface Adjustment {
  qtyKey: QtyKey
  /** The line with this quantity, and all that follows from it. */
  withQty: (line: BillLine, qty: number) => BillLine
}

export interface Adjusted extends LineChanges {
  add: BillLine[]
  upd: BillLine[]
  del: BillLine[]
  /** How many saved unique codes of a SKU must go. */
  giveUps: { skuId: number; qty: number }[]
}

/** A bill may hold a SKU in several batches; then the batch decides which line is meant. */
const isSame = (row: BillLine) => (line: BillLine) =>
  line.skuId === row.skuId && (!line.batchNo || row.batchNo === undefined || line.batchNo === row.batchNo)

/** Cuts changes to what the stock holds: what is out of stock goes, the rest is lowered. */
export function autoAdjust(shortages: Shortage[], changes: LineChanges, { qtyKey, withQty }: Adjustment): Adjusted {
  let { add = [], upd = [] } = changes
  const del = [...(changes.del ?? [])]
  const giveUps: Adjusted['giveUps'] = []
  const qtyOf = (line?: BillLine) => Number(line?.[qtyKey] ?? 0)

  for (const row of shortages) {
    const isIt = isSame(row)
    const added = add.find(isIt)
    // A bill made of two orders has a SKU on two lines: only the id tells them apart.
    const isSaved = (line: BillLine) => (row.id ? line.id === row.id : isIt(line))
    const changed = upd.find(isSaved)
    const others = { add: add.filter((line) => !isIt(line)), upd: upd.filter((line) => !isSaved(line)) }
    const keep = (line: BillLine, codes: number) => ({
      ...withQty(line, row.invQty),
      ...(added?.uniqueCodes && { uniqueCodes: added.uniqueCodes.slice(0, codes) }),
    })

    if (row.invQty <= 0) {
      ;({ add, upd } = others)
      if (row.id) del.push(row)
    } else if (!row.id) {
      add = add.map((line) => (line === added ? { ...keep(line, row.invQty), remark: '' } : line))
    } else {
      // New pieces of a saved line go first, then saved ones.
      const saved = qtyOf(changed ?? row) - qtyOf(added)
      if (row.uniqueMgt && saved > row.invQty) giveUps.push({ skuId: row.skuId, qty: saved - row.invQty })
      add = others.add
      upd = [...others.upd, keep(changed ?? row, Math.max(row.invQty - saved, 0))]
    }
  }
  return { ...changes, add, upd, del, giveUps }
}
