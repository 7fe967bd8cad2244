import { savedCodes, type BillLine, type QtyKey } from '@/bills'
import { FLOAT_CALC } from '@/common'

interface Counting {
  qtyKey: QtyKey
  /** Where lines keep their saved unique codes. */
  codes?: string
  /** The bill was made of another and has its pieces already: a code first goes to one of them that has none. */
  hasPieces: boolean
}

export interface Scanned {
  qty: number
  uniqueCodes: string[]
}

/** How many pieces of a line are still without their code. */
const uncoded = (line: BillLine, { qtyKey, codes, hasPieces }: Counting) =>
  hasPieces && line.uniqueMgt ? Math.max(Number(line[qtyKey] || 0) - savedCodes(line, codes).length, 0) : 0

/** What its source leaves for a line, beside what it has. */
const left = (line: BillLine, { qtyKey, hasPieces }: Counting) =>
  hasPieces && line.canDeliveryQty != null
    ? Math.max(FLOAT_CALC.subtract(Number(line.canDeliveryQty), Number(line[qtyKey] || 0)), 0)
    : Infinity

/** How many pieces of a SKU can still be scanned into these lines. */
export const roomIn = (lines: BillLine[], counting: Counting) =>
  lines.reduce((room, line) => room + uncoded(line, counting) + left(line, counting), 0)

/** The lines that scanned pieces of their SKU change, with what each has then and its new codes. */
export function spread(
  { qty, uniqueCodes }: Scanned,
  lines: BillLine[],
  counting: Counting,
): (Scanned & { line: BillLine })[] {
  const codes = [...uniqueCodes]
  let pieces = qty
  const changed = lines.map((line) => {
    const own = codes.splice(0, uncoded(line, counting))
    pieces = FLOAT_CALC.subtract(pieces, own.length)
    return { line, qty: Number(line[counting.qtyKey] || 0), uniqueCodes: own }
  })
  for (const [index, each] of changed.entries()) {
    // More than the source has is refused by the back end, which knows best.
    const more = index === changed.length - 1 ? pieces : Math.min(pieces, left(each.line, counting))
    each.qty = FLOAT_CALC.add(each.qty, more)
    each.uniqueCodes.push(...codes.splice(0, more))
    pieces = FLOAT_CALC.subtract(pieces, more)
  }
  return changed.filter(
    ({ line, qty: now, uniqueCodes: own }) => own.length || now !== Number(line[counting.qtyKey] || 0),
  )
}

/** A line that has been cut to the stock gives up its newest codes first. Gives the saved ones that must go. */
export function cutCodes(line: BillLine, { qtyKey, codes }: Pick<Counting, 'qtyKey' | 'codes'>) {
  const saved = savedCodes(line, codes)
  const room = Number(line[qtyKey] || 0) - saved.length
  if (line.uniqueCodes) line.uniqueCodes = line.uniqueCodes.slice(0, Math.max(room, 0))
  return room < 0 ? saved.slice(room).map(({ id }) => ({ id })) : []
}
