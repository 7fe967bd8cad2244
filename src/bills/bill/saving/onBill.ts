import { FLOAT_CALC } from '@/common'
import { requireRecord } from '@/components'
import type { UnansweredSave } from '../../questions/keys'
import type { Bill, BillHeader, LinePage } from '../kind'
import type { BillLine, LineChanges, QtyKey } from '../../lines/line'
import { moreLines, mostLines } from '../../lines/moreLines'
import { savedCodes } from '../../lines/uniqueCodes'

/* Whether the goods of a save are on its bill, and whether a colleague has changed that meanwhile. */

/** Pieces by SKU. */
export type Pieces = Record<number, number>

function piecesOf(lines: BillLine[], qtyOf: (line: BillLine) => unknown, pieces: Pieces = {}) {
  for (const line of lines) pieces[line.skuId] = FLOAT_CALC.add(pieces[line.skuId] ?? 0, Number(qtyOf(line) || 0))
  return pieces
}

/** By how much a save changes each of its goods. */
function changeOf({ add = [], upd = [], del = [] }: LineChanges, qtyKey: QtyKey) {
  const fresh = piecesOf([...add, ...upd], (line) => line[qtyKey])
  return piecesOf([...upd, ...del], (line) => -Number(line.originQty || 0), fresh)
}

const skusOf = (pieces: Pieces) => Object.keys(pieces).map(Number)

/** If the save concerns goods, all lines of the bill, or of a search in it: an article may have several. */
async function linesFor<H extends BillHeader>(
  skuIds: number[],
  { id, kind }: Bill<H>,
  { items, totalCount }: Pick<LinePage, 'items' | 'totalCount'>,
) {
  for (let length = -1; skuIds.length && items.length < totalCount && items.length > length;) {
    ;({ length } = items)
    ;({ items, totalCount } = await moreLines(kind, { id, lines: items, totalCount }, mostLines))
  }
  return items
}

/**
 * The pieces of some goods in these lines. Goods that a search hasn't found are left out: they may be on the bill all
 * the same.
 */
const knownPieces = (skuIds: number[], pieces: Pieces, searched: string): Pieces =>
  Object.fromEntries(skuIds.flatMap((id) => (!searched || id in pieces ? [[id, pieces[id] ?? 0]] : [])))

/** The pieces that the bill has of the goods in a save, just before it goes out. */
export async function piecesBefore<H extends BillHeader>(bill: Bill<H>, changes: LineChanges) {
  const { qtyKey } = bill.kind
  const skuIds = skusOf(changeOf(changes, qtyKey))
  const lines = bill.id ? await linesFor(skuIds, bill, { items: bill.lines, totalCount: bill.totalCount }) : []
  const saved = lines.filter((line) => line.rowStatus !== 'add')
  // Lines that were just loaded have no `originQty` yet, so their quantity is the saved one.
  const pieces = piecesOf(saved, (line) => line.originQty ?? line[qtyKey])
  return knownPieces(skuIds, pieces, bill.searched)
}

/** A SKU of a save: the pieces that were sent, and those on the bill before the save and now. */
export interface Growth {
  skuId: number
  sentQty: number
  qtyBefore?: number
  qtyNow?: number
}

/** Whether the quantities grew by exactly what was sent. Only the user can say whether this save was the cause. */
const isAsSent = (growth: Growth[]) =>
  growth.length > 0 &&
  growth.every(
    ({ qtyBefore, qtyNow, sentQty }) => qtyBefore !== undefined && qtyNow === FLOAT_CALC.add(qtyBefore, sentQty),
  )

/**
 * Searches for a save by its goods and codes. If a colleague may have added the same goods, the result is "unclear",
 * and `isLikely` says whether the save is probably on the bill. `codes` are the save's codes that the bill has, `lines`
 * the lines that were searched.
 */
export async function findOnBill<H extends BillHeader>(
  bill: Bill<H>,
  { changes, had }: Pick<UnansweredSave, 'changes' | 'had'>,
  linesNow: Pick<LinePage, 'items' | 'totalCount'>,
): Promise<{
  found: 'saved' | 'missing' | 'unclear'
  isLikely: boolean
  growth: Growth[]
  codes: string[]
  lines: BillLine[]
}> {
  const { qtyKey, codesKey, savedWhole, codesOnBill } = bill.kind
  const { add = [], upd = [], areScans } = changes
  const change = changeOf(changes, qtyKey)
  const skuIds = skusOf(change).filter((skuId) => change[skuId])
  // Include goods whose pieces were on the bill before and have only now got their codes.
  const lines = await linesFor(skusOf(change), bill, linesNow)
  const pieces = piecesOf(lines, (line) => line[qtyKey])
  const piecesNow = knownPieces(skuIds, pieces, bill.searched)
  const growth = skuIds.map((skuId) => ({
    skuId,
    sentQty: change[skuId],
    qtyBefore: had[skuId],
    qtyNow: piecesNow[skuId],
  }))
  const isGrown = (fits: (more: number, sent: number) => boolean, ifUnknown = false) =>
    growth.every(({ qtyBefore, qtyNow: after, sentQty }) =>
      qtyBefore === undefined || after === undefined ? ifUnknown : fits(FLOAT_CALC.subtract(after, qtyBefore), sentQty),
    )

  const sentLines = [...add, ...upd]
  const sentCodes = sentLines.flatMap((line) => line.uniqueCodes ?? [])
  const ofLines = () => lines.flatMap((line) => savedCodes(line, codesKey)).map((code) => code.productUniqueCode)
  const codesThere = new Set(sentCodes.length && codesOnBill ? await codesOnBill(bill.header, skuIds) : ofLines())
  const codes = sentCodes.filter((code) => codesThere.has(code))
  /** A line may arrive with only some of its codes, and a line that a search hasn't found proves nothing. */
  function hasAllCodes(skuId: number) {
    const skuLines = lines.filter((line) => line.skuId === skuId)
    const isRead = !bill.searched || skuLines.length > 0
    return (
      (!!codesOnBill && codesThere.size > 0) ||
      (isRead && skuLines.every((line) => savedCodes(line, codesKey).length >= Number(line[qtyKey] || 0)))
    )
  }
  // A save is there as a whole or not at all, even if a colleague's pieces make its quantities right.
  const withoutCodes = sentLines
    .filter(({ skuId, uniqueCodes = [] }) => uniqueCodes.some((code) => !codesThere.has(code)) && hasAllCodes(skuId))
    .map(({ skuId }) => skuId)
  const isCodeMissing = withoutCodes.length > 0
  // If everything else is on the bill, a colleague may have removed the missing piece.
  const isRestThere = codes.length > 0 || isAsSent(growth.filter(({ skuId }) => !withoutCodes.includes(skuId)))
  // A colleague may have scanned the same piece, but not what else was sent with it.
  const areCodesThere =
    !!codes.length && codes.length === sentCodes.length && isGrown((more, sent) => more >= sent, true)
  // Typed quantities on the bill count as saved, whoever typed them; so does a bill that is saved whole.
  const isWritten = !areScans && (!add.length || !!savedWhole)
  const isSaved =
    areCodesThere || (!isCodeMissing && isWritten && growth.length > 0 && isGrown((more, sent) => more === sent))
  const isMissing = (isCodeMissing && !isRestThere) || (growth.length > 0 && isGrown((more) => more === 0))
  // The same goods with other codes come from another device.
  const isLikely = !isCodeMissing && isAsSent(growth)
  return { codes, growth, lines, isLikely, found: isSaved ? 'saved' : isMissing ? 'missing' : 'unclear' }
}

/**
 * Whether a colleague has changed the bill since it was loaded, for kinds whose service doesn't check this when lines
 * are saved.
 */
export const isOutdated = async <H extends BillHeader>({ id, kind, header }: Bill<H>, { upd, way }: LineChanges) =>
  !!id &&
  !!kind.hasLooseLines &&
  (!!upd?.length || way === 'grid') &&
  requireRecord(await kind.fetchHeader(id)).modifiedTime !== header.modifiedTime

/**
 * Whether these changes only add goods, whatever the bill already has. Quantities typed on a grid are totals, and a
 * colleague may have typed the same.
 */
export const isAddition = (
  { add = [], upd, del, uniqueDel, way }: LineChanges,
  { lines, totalCount }: Pick<Bill, 'lines' | 'totalCount'>,
) =>
  ![upd, del, uniqueDel].some((rows) => rows?.length) &&
  (way !== 'grid' ||
    (lines.length >= totalCount && !add.some(({ skuId }) => lines.some((line) => line.skuId === skuId))))
