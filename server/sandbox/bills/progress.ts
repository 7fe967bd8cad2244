import { billsOf } from '../engine/bills'
import type { Bill, BillKind } from '../engine/kind'
import { refuse } from '../service'
import type { World } from '../world'
import { isCoded } from './sides'

/** How much of each SKU was taken from a source by the bills made from it. */
export interface SourceGoods {
  skuId: number
  /** `reqQty` is what the source asks for, `outQty` what was taken. */
  reqQty: number
  outQty: number
}

/** The bills of a kind that were made from another bill, without voided ones. */
export const billsMadeFrom = (world: World, targetKind: BillKind, sBillNo: unknown) =>
  billsOf(world, targetKind).filter((bill) => bill.sBillNo === sBillNo && bill[targetKind.status] < 5)

export const billWithCode = (world: World, kind: BillKind, billCode: unknown) =>
  billsOf(world, kind).find((bill) => bill.billCode === billCode) ?? refuse('来源单不存在')

/** Drafts count as taken too, but not the bill with the id `without`. */
export function progressOf(
  world: World,
  source: Pick<Bill, 'lines' | 'billCode'>,
  targetKind: BillKind,
  { without }: { without?: number } = {},
): SourceGoods[] {
  const rows = new Map<number, SourceGoods>()
  for (const { skuId, qty } of source.lines) {
    const row = rows.get(skuId) ?? { skuId, reqQty: 0, outQty: 0 }
    rows.set(skuId, { ...row, reqQty: row.reqQty + qty })
  }
  const others = billsMadeFrom(world, targetKind, source.billCode).filter((bill) => bill.id !== without)
  for (const line of others.flatMap((bill) => bill.lines)) {
    const row = rows.get(line.skuId)
    if (row) row.outQty += line[targetKind.lines.qty] ?? 0
  }
  return [...rows.values()]
}

/** The goods of a source that no bill has taken yet. */
export function openGoods(world: World, source: Bill, targetKind: BillKind) {
  if (source.status !== 4) refuse(`单据${source.billCode}未生效，不能流转`)
  const openRows = progressOf(world, source, targetKind).filter((row) => row.reqQty > row.outQty)
  if (!openRows.length) refuse(`单据${source.billCode}已流转，没有剩余数量`)
  return openRows.map((row) => ({
    skuId: row.skuId,
    [targetKind.lines.qty]: isCoded(world, targetKind, row) ? 0 : row.reqQty - row.outQty,
  }))
}

/** A bill takes no more than its source has left, and nothing else. */
export function checkAgainstSource(world: World, bill: Bill, source: Bill, targetKind: BillKind) {
  const rows = progressOf(world, source, targetKind, { without: bill.id })
  for (const skuId of new Set(bill.lines.map((line) => line.skuId))) {
    const row = rows.find((other) => other.skuId === skuId) ?? refuse('来源单不允许新增明细')
    const qty = bill.lines
      .filter((line) => line.skuId === skuId)
      .reduce((sum, line) => sum + (line[targetKind.lines.qty] ?? 0), 0)
    if (qty > row.reqQty - row.outQty) refuse(`数量大于来源单剩余数量${Math.max(row.reqQty - row.outQty, 0)}，请调整`)
  }
}

/** Fills each line of a bill with what its source has left. Goods with codes are left out, since each piece is scanned. */
export function fillFromSource(world: World, bill: Bill, source: Bill, targetKind: BillKind) {
  const rows = progressOf(world, source, targetKind, { without: bill.id })
  for (const line of bill.lines) {
    const row = rows.find((other) => other.skuId === line.skuId)
    if (!row || isCoded(world, targetKind, line)) continue
    line[targetKind.lines.qty] = Math.max(row.reqQty - row.outQty, 0)
    // A SKU may have several lines, one for each batch.
    row.outQty += line[targetKind.lines.qty]
  }
}
