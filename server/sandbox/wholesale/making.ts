import { draftBill } from '../bills/sources'
import { billsOf } from '../engine/bills'
import type { Bill, Line } from '../engine/kind'
import { changed, stamp } from '../engine/save'
import { changeLines } from '../engine/lines'
import { refuse } from '../service'
import type { World } from '../world'
import type { Account } from '../world/people'
import { numberLines, recalculateForQty } from './prices'
import { checkOpen, openQtyFor, type SaleKind } from './progress'

/** The fields in which all sources of one bill must be equal. */
const common: [field: string, label: string][] = [
  ['saleOuId', '销售组织'],
  ['stockOuId', '库存组织'],
  ['customerId', '客户'],
  ['saleTypeId', '销售类型'],
  ['currencyId', '货币'],
  ['priceModeId', '取价方式'],
  ['taxComputationModeId', '计税方式'],
  ['amountComputationModeId', '计算方式'],
  ['financeClassId', '账户'],
]

interface Pick {
  bill: Bill
  line: Line
}

/** The lines of a new bill: what their sources have left. `terms` is the bill whose terms apply to the amounts. */
function openLines(world: World, kind: SaleKind, picks: Pick[], terms: Bill) {
  const source = kind.source!()
  const openQtyOf = openQtyFor(world, kind)
  for (const { bill } of picks) if (bill.status !== 4) refuse(`单据${bill.billCode}未生效，不能流转`)
  const rows = picks.filter(({ bill, line }) => openQtyOf(bill, line) > 0)
  if (!rows.length) refuse(`单据${[...new Set(picks.map(({ bill }) => bill.billCode))].join('、')}已流转，没有剩余数量`)
  return rows.map(({ bill, line }) => {
    const copiedFields = Object.fromEntries(
      Object.keys(kind.lines.fields).map((name) => [name, line[name] ?? kind.lines.fields[name]]),
    )
    const qty = openQtyOf(bill, line)
    const row = {
      ...copiedFields,
      id: 0,
      skuId: line.skuId,
      batchNo: line.batchNo,
      seq: 0,
      sbillNo: bill.billCode,
      sbillSeq: line.seq,
      [kind.lines.qty]: qty,
    }
    // The agreed amount of a whole line may not be a multiple of its price, so it is copied unchanged.
    const isWhole = qty === Number(line[source.lines.qty]) && !!line.orgTaxSettlementAmount
    return isWhole ? row : recalculateForQty(world, terms, row, kind, qty)
  })
}

/** A bill of what these lines have left. `makeBillOf` also adds it to its kind's bills. */
export function draftOf(world: World, user: Account, kind: SaleKind, picks: Pick[]) {
  if (!picks.length) refuse('请先选择数据')
  const [{ bill: firstBill }] = picks
  const differing = common.filter(([field]) => picks.some(({ bill }) => bill[field] !== firstBill[field]))
  if (differing.length) refuse(`来源单的${differing.map(([, label]) => label).join('、')}不相同，不能流转`)
  const rows = openLines(world, kind, picks, firstBill)
  const copiedFields = Object.fromEntries(
    Object.keys(kind.header)
      .filter((name) => firstBill[name] !== undefined)
      .map((name) => [name, firstBill[name]]),
  )
  const draft = draftBill(
    world,
    user,
    kind,
    {
      ...copiedFields,
      ...kind.takesOver?.(firstBill),
      billDate: new Date().toISOString(),
      remark: '',
      manualCode: '',
      sbillNo: [...new Set(picks.map(({ bill }) => bill.billCode))].join(','),
    },
    rows,
  )
  numberLines(draft)
  return draft
}

export function makeBillOf(...draft: Parameters<typeof draftOf>) {
  const bill = draftOf(...draft)
  const [world, , kind] = draft
  billsOf(world, kind).push(bill)
  return { id: bill.id, billCode: bill.billCode }
}

export const picksOf = (bill: Bill): Pick[] => bill.lines.map((line) => ({ bill, line }))

/** Adds what these lines have left to a bill that was made from the same source. */
export function addOpen(world: World, user: Account, bill: Bill, kind: SaleKind, picks: Pick[]) {
  const rows = openLines(world, kind, picks, bill)
  changed(bill, (copy) => {
    changeLines(world, copy, kind.lines, { create: rows })
    numberLines(copy)
    checkOpen(world, copy, kind)
    stamp(copy, user)
  })
}
