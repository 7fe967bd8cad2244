import { billsOf } from '../engine/bills'
import type { Bill, BillKind, Line } from '../engine/kind'
import { ownBillWithCode } from '../engine/own'
import { refuse, type Request } from '../service'
import type { World } from '../world'
import { inbound, order, outbound, saleReturn, shipment } from './kinds'

interface Counted {
  /** This bill doesn't count. */
  without?: number
  /** Only what has left, or come in. */
  inEffect?: boolean
}

/** How many pieces the bills of a kind have taken of a line, which is known by its bill's code and its number there. */
export function takenBy(world: World, kind: BillKind, { without, inEffect = false }: Counted = {}) {
  const sums = new Map<string, number>()
  const counted = billsOf(world, kind).filter(
    (bill) => bill.id !== without && (inEffect ? bill.status === 4 : bill.status < 5),
  )
  for (const line of counted.flatMap((bill) => bill.lines)) {
    const key = `${line.sbillNo}/${line.sbillSeq}`
    sums.set(key, (sums.get(key) ?? 0) + Number(line[kind.lines.qty]))
  }
  return (billCode: string, seq: number) => sums.get(`${billCode}/${seq}`) ?? 0
}

/** How many pieces of an order's line have left the warehouse. */
export function gone(world: World) {
  const out = takenBy(world, outbound, { inEffect: true })
  const left = new Map<string, number>()
  for (const bill of billsOf(world, shipment)) {
    for (const line of bill.lines) {
      const key = `${line.sbillNo}/${line.sbillSeq}`
      left.set(key, (left.get(key) ?? 0) + out(bill.billCode, line.seq))
    }
  }
  return (billCode: string, seq: number) => left.get(`${billCode}/${seq}`) ?? 0
}

/** What has come back since then, or is on its way, must have left. */
export function mayComeBack(world: World, { lines }: Bill) {
  const [left, back] = [gone(world), takenBy(world, saleReturn)]
  for (const { sbillNo, sbillSeq, outQty } of lines) {
    const sent = billsOf(world, shipment).find(({ billCode }) => billCode === sbillNo)
    const from = sent?.lines.find(({ seq }) => seq === Number(sbillSeq))
    if (from?.sbillNo && left(from.sbillNo, from.sbillSeq) - outQty < back(from.sbillNo, from.sbillSeq))
      refuse('商品已退货，不能反审核')
  }
}

type OpenOf = (bill: Bill, line: Line) => number

/** What a kind of bill is made of, and how much of a line there another one may still take. */
export function sourceOf(
  kind: BillKind,
): { source: BillKind; open: (world: World, without?: number) => OpenOf } | undefined {
  if (kind === shipment) {
    return {
      source: order,
      open: (world, without) => rest(takenBy(world, shipment, { without }), (line) => line.qty - line.cancelQty),
    }
  }
  if (kind === outbound)
    return {
      source: shipment,
      open: (world, without) => rest(takenBy(world, outbound, { without }), (line) => line.deliveryQty),
    }
  if (kind === inbound)
    return {
      source: saleReturn,
      open: (world, without) => rest(takenBy(world, inbound, { without }), (line) => line.qty),
    }
  if (kind !== saleReturn) return undefined
  return {
    source: order,
    open(world, without) {
      const [back, left] = [takenBy(world, saleReturn, { without }), gone(world)]
      return (bill, line) => left(bill.billCode, line.seq) - back(bill.billCode, line.seq)
    },
  }
}

const rest =
  (taken: ReturnType<typeof takenBy>, whole: (line: Line) => number): OpenOf =>
  (bill, line) =>
    whole(line) - taken(bill.billCode, line.seq)

/** A line that somebody brings names a bill that he sees. */
export function mustSeeSources(by: Pick<Request, 'user' | 'world'>, kind: BillKind, lines: Line[], before: Line[]) {
  const source = sourceOf(kind)?.source
  const known = before.map(({ sbillNo }) => sbillNo)
  if (source)
    for (const { sbillNo } of lines) if (sbillNo && !known.includes(sbillNo)) ownBillWithCode(by, source, sbillNo)
}

/** A bill takes no more than its sources have left. */
export function checkOpen(world: World, bill: Bill, kind: BillKind) {
  const from = sourceOf(kind)
  const made = bill.lines.filter((line) => line.sbillNo && line[kind.lines.qty])
  if (!from || !made.length) return
  const open = from.open(world, bill.id)
  const wanted = new Map<string, number>()
  for (const { sbillNo, sbillSeq, [kind.lines.qty]: qty } of made) {
    const key = `${sbillNo}/${sbillSeq}`
    wanted.set(key, (wanted.get(key) ?? 0) + qty)
    const source =
      billsOf(world, from.source).find(({ billCode }) => billCode === sbillNo) ?? refuse(`来源单${sbillNo}不存在`)
    const line = source.lines.find(({ seq }) => seq === Number(sbillSeq)) ?? refuse(`来源单${sbillNo}的明细已被删除`)
    if (source.status !== 4) refuse(`来源单${sbillNo}未生效`)
    const left = open(source, line)
    if (wanted.get(key)! > left) refuse(`数量大于来源单${sbillNo}剩余数量${Math.max(left, 0)}，请调整`)
  }
}
