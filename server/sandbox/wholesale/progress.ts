import { billsOf } from '../engine/bills'
import type { Bill, BillKind, Line } from '../engine/kind'
import { ownBillWithCode } from '../engine/ownership'
import { refuse, type Fields, type Request } from '../service'
import type { World } from '../world'

type PiecesOf = (bill: Bill, line: Line) => number

/** A kind of wholesale bill. */
export interface SaleKind extends BillKind {
  /** The kind of bill that this kind is made from. */
  source?: () => SaleKind
  /** How many pieces of a source's line all bills of this kind together may take. */
  allows?: (world: World) => PiecesOf
  /** The fields of the header that are copied from the source, but have other names there. */
  takesOver?: (source: Bill) => Fields
  /** The route name in requests for the kind's list, if it isn't that of its page. */
  listedAs?: string
  /** Whether bills of this kind return sold goods. */
  isReturn?: boolean
  /** Refuses pieces that may not move, by their unique codes. */
  checkCodes?: (world: World, bill: Bill) => void
}

interface Counted {
  /** The id of a bill that isn't counted. */
  without?: number
  /** Only bills in effect are counted, whose goods have left or arrived. */
  inEffect?: boolean
}

/** How many pieces the bills of a kind have taken of a line, which is known by its bill's code and its number there. */
export function takenBy(world: World, kind: BillKind, { without, inEffect = false }: Counted = {}) {
  const sums = new Map<string, number>()
  const countedBills = billsOf(world, kind).filter(
    (bill) => bill.id !== without && (inEffect ? bill.status === 4 : bill.status < 5),
  )
  for (const line of countedBills.flatMap((bill) => bill.lines)) {
    const key = `${line.sbillNo}/${line.sbillSeq}`
    sums.set(key, (sums.get(key) ?? 0) + Number(line[kind.lines.qty]))
  }
  return (billCode: string, seq: number) => sums.get(`${billCode}/${seq}`) ?? 0
}

/** How many pieces of a source's line a bill of this kind may still take. The bill with the id `without` doesn't count. */
export function openQtyFor(world: World, kind: SaleKind, without?: number): PiecesOf {
  const [taken, allowed] = [takenBy(world, kind, { without }), kind.allows!(world)]
  return (bill, line) => allowed(bill, line) - taken(bill.billCode, line.seq)
}

/** A line that the user adds names a bill that the user may see. */
export function mustSeeSources(
  request: Pick<Request, 'user' | 'world'>,
  kind: SaleKind,
  lines: Line[],
  linesBefore: Line[],
) {
  const source = kind.source?.()
  const knownBillCodes = linesBefore.map(({ sbillNo }) => sbillNo)
  if (source)
    for (const { sbillNo } of lines)
      if (sbillNo && !knownBillCodes.includes(sbillNo)) ownBillWithCode(request, source, sbillNo)
}

/** A bill takes no more than its sources have left. */
export function checkOpen(world: World, bill: Bill, kind: SaleKind) {
  const sourceKind = kind.source?.()
  const linesWithSource = bill.lines.filter((line) => line.sbillNo && line[kind.lines.qty])
  if (!sourceKind || !linesWithSource.length) return
  const openQtyOf = openQtyFor(world, kind, bill.id)
  const qtyBySourceLine = new Map<string, number>()
  for (const { sbillNo, sbillSeq, [kind.lines.qty]: qty } of linesWithSource) {
    const key = `${sbillNo}/${sbillSeq}`
    qtyBySourceLine.set(key, (qtyBySourceLine.get(key) ?? 0) + qty)
    const source =
      billsOf(world, sourceKind).find(({ billCode }) => billCode === sbillNo) ?? refuse(`来源单${sbillNo}不存在`)
    const line = source.lines.find(({ seq }) => seq === Number(sbillSeq)) ?? refuse(`来源单${sbillNo}的明细已被删除`)
    if (source.status !== 4) refuse(`来源单${sbillNo}未生效`)
    const openQty = openQtyOf(source, line)
    if (qtyBySourceLine.get(key)! > openQty) refuse(`数量大于来源单${sbillNo}剩余数量${Math.max(openQty, 0)}，请调整`)
  }
}
