import { FLOAT_CALC } from '@/common'
import type { Bill, BillKind } from './kind'
import type { BillLine, LineChanges, QtyKey } from './line'
import { savedCodes } from './lines/uniqueCodes'

/** Pieces by SKU. */
export type Pieces = Record<number, number>

const add = (sums: Pieces, skuId: number, qty: unknown) =>
  void (sums[skuId] = FLOAT_CALC.add(sums[skuId] ?? 0, Number(qty || 0)))

function piecesOf(lines: BillLine[], qtyOf: (line: BillLine) => unknown) {
  const sums: Pieces = {}
  for (const line of lines) add(sums, line.skuId, qtyOf(line))
  return sums
}

const sum = (pieces: Pieces) => Object.values(pieces).reduce((total, qty) => FLOAT_CALC.add(total, qty), 0)

/** What these lines have of some goods. Of goods that aren't among them nothing is known, unless they are all that the bill has. */
function known(skuIds: number[], lines: BillLine[], qtyOf: (line: BillLine) => unknown, totalQty: number) {
  const pieces = piecesOf(lines, qtyOf)
  const areAll = sum(pieces) === totalQty
  return Object.fromEntries(
    skuIds.filter((skuId) => areAll || skuId in pieces).map((skuId) => [skuId, pieces[skuId] ?? 0]),
  ) as Pieces
}

/** By how much a save changes each of its goods. */
function changeOf({ add: fresh = [], upd = [], del = [] }: LineChanges, qtyKey: QtyKey) {
  const change = piecesOf([...fresh, ...upd], (line) => line[qtyKey])
  for (const line of [...upd, ...del]) add(change, line.skuId, -Number(line.originQty || 0))
  return change
}

const skusOf = (pieces: Pieces) => Object.keys(pieces).map(Number)

/** What the bill has of the goods in a save that is about to go out. */
export const hadBefore = (
  { lines, savedQty, kind }: Pick<Bill, 'lines' | 'savedQty'> & { kind: { qtyKey: QtyKey } },
  changes: LineChanges,
) =>
  known(
    skusOf(changeOf(changes, kind.qtyKey)),
    lines.filter((line) => line.rowStatus !== 'add'),
    (line) => line.originQty,
    savedQty,
  )

const sentCodes = ({ add = [], upd = [] }: LineChanges) => [...add, ...upd].flatMap((line) => line.uniqueCodes ?? [])

/** Which of these unique codes stand on these lines. */
function codesOn(lines: BillLine[], codes: string[], codesKey?: string) {
  const there = new Set(lines.flatMap((line) => savedCodes(line, codesKey)).map((code) => code.productUniqueCode))
  return codes.filter((code) => there.has(code))
}

/** The codes in a save that the bill has already: they won't tell whether it was done. */
export const codesBefore = (lines: BillLine[], changes: LineChanges, codesKey?: string) =>
  codesOn(lines, sentCodes(changes), codesKey)

/** What a save that nobody has confirmed changes on a bill, as it is now. */
export interface Growth {
  skuId: number
  sent: number
  before?: number
  now?: number
}

/**
 * What became of a save that nobody has confirmed, by its own goods and codes as they stand on the bill now. Pieces that
 * came on top may be a colleague's, who has scanned the same goods: then it is "unclear".
 */
export function fateOf(
  { changes, had, hadCodes = [] }: { changes: LineChanges; had: Pieces; hadCodes?: string[] },
  now: { lines: BillLine[]; totalQty: number },
  { qtyKey, codesKey, merge }: Pick<BillKind<never>, 'qtyKey' | 'codesKey' | 'merge'>,
): { fate: 'saved' | 'missing' | 'unclear'; growth: Growth[] } {
  const change = changeOf(changes, qtyKey)
  const skuIds = skusOf(change).filter((skuId) => change[skuId])
  const has = known(skuIds, now.lines, (line) => line[qtyKey], now.totalQty)
  const growth = skuIds.map((skuId) => ({ skuId, sent: change[skuId], before: had[skuId], now: has[skuId] }))

  const codes = sentCodes(changes).filter((code) => !hadCodes.includes(code))
  const areCodesThere = codes.length > 0 && codesOn(now.lines, codes, codesKey).length === codes.length
  const grown = growth.map(({ before, now: after }) =>
    before === undefined || after === undefined ? undefined : FLOAT_CALC.subtract(after, before),
  )
  // Typed quantities are there, whoever wrote them; so is a bill that is saved whole.
  const isWritten = !changes.areScans && (!changes.add?.length || !!merge)
  const isAll = grown.length > 0 && grown.every((qty, index) => qty === growth[index].sent)
  const isNone = grown.length > 0 && grown.every((qty) => qty === 0)
  // A colleague may have scanned the same piece, but not what else was sent with it.
  const isRestThere = grown.every((qty, index) => qty === undefined || qty >= growth[index].sent)
  const isSaved = (areCodesThere && isRestThere) || (isAll && isWritten)
  return { growth, fate: isSaved ? 'saved' : isNone ? 'missing' : 'unclear' }
}

/** The goods grew by just what was sent: whether by this save, only its user can say. */
export const isAsSent = (growth: Growth[]) =>
  growth.length > 0 &&
  growth.every(({ before, now, sent }) => before !== undefined && now === FLOAT_CALC.add(before, sent))

/** The goods that a save changes. */
export const goodsOf = (changes: LineChanges, qtyKey: QtyKey) => skusOf(changeOf(changes, qtyKey))
