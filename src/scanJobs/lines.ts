import { withBatch } from '@/batches'
import { FLOAT_CALC } from '@/common'
import { scanWork } from '@/localdb'
import type { CodeRow, CountedRow, JobLine } from './jobTables'
import type { ScanKind, ScanLine, SourceItem } from './kind'

const text = (value: unknown) => (value === undefined || value === null ? '' : String(value))
const number = (value: unknown) => Number(value) || 0

export const keyOf = ({ skuId, batchNo }: { skuId: number; batchNo: string }) =>
  batchNo ? `${skuId}/${batchNo}` : String(skuId)

const joined = (colorName: string, size: string) => `${colorName}/${size}`.replace(/^\/|\/$/g, '') || '-'

/** A line as the device has kept it. */
export const storedLine = (row: JobLine): ScanLine => ({
  ...row,
  key: keyOf(row),
  productSpec: row.productSpec || joined(row.colorName, row.size),
})

/** "黑,75,A" is black, in size 75/A. */
function colourAndSize(spec: string) {
  const [colour, ...sizes] = spec.split(',')
  return [colour, sizes.join('/')]
}

/** A line of the source bill, whichever way its service words colour and size. */
export function lineOf(item: SourceItem, { work, lines: { spec, qty } }: Pick<ScanKind, 'work' | 'lines'>): ScanLine {
  const { size: sizeField } = scanWork[work]
  let colorName = text(item.colorName)
  let size = text(item[sizeField])
  const specText = text(item[spec])
  const productSpec = text(item.productSpec)
  if (!colorName && specText) [colorName, size] = colourAndSize(specText)
  if (!colorName && productSpec) {
    const [colour, ownSize] = colourAndSize(productSpec)
    colorName = colour
    size = ownSize || size
  }
  const line = {
    skuId: number(item.skuId),
    productId: number(item.productId),
    unitId: number(item.unitId),
    batchNo: text(item.batchNo),
    barCode: text(item.barCode) || text(item.barcode),
    productCode: text(item.productCode),
    productName: text(item.productName),
    colorName,
    size,
    productSpec: (specText || productSpec).replaceAll(',', '/') || joined(colorName, size),
    qty: qty.map((field) => number(item[field])).find((value) => value) ?? 0,
    pickQty: work === 'saleOutboundReview' ? number(item.pickQty) : 0,
    uniqueMgt: item.uniqueMgt === true,
    lotMgt: item.lotMgt === true,
  }
  return { key: keyOf(line), ...line }
}

export const piecesOf = (lines: readonly ScanLine[]) => lines.reduce((sum, { qty }) => FLOAT_CALC.add(sum, qty), 0)

/** Pieces of a line that are of one batch. Goods with batches have one also where their bill names none. */
export interface Part {
  batchNo: string
  count: number
  codes: string[]
}

/**
 * The part that loses a piece: the one with its code or, without a code, one with uncoded pieces. A piece without a
 * batch may come from any.
 */
export const looseIn = (parts: readonly Part[], { code = '', batchNo = '' }) =>
  parts
    .filter((part) =>
      code
        ? part.codes.includes(code)
        : part.count > part.codes.length && (!batchNo || !part.batchNo || part.batchNo === batchNo),
    )
    .pop()

export const countIn = (parts: readonly Part[] = []) => parts.reduce((sum, { count }) => sum + count, 0)

/** Pieces of a line as the device stores them: an entry for each part with its count, and one for each of its codes. */
export const changesOf = (line: ScanLine, parts: readonly Part[], isGone: boolean) =>
  parts.flatMap(({ batchNo, count, codes }) =>
    [undefined, ...codes].map((code) => ({ line: { ...line, batchNo }, count: isGone ? 0 : count, code, isGone })),
  )

/** Moves the pieces of a line to other batches. Those with unique codes stay in theirs, or go where there is room. */
export function spreadOver(newBatches: readonly Omit<Part, 'codes'>[], partsBefore: readonly Part[]): Part[] {
  const remainingCodes = partsBefore.flatMap(({ codes }) => codes)
  const codesByBatch = new Map(partsBefore.map(({ batchNo, codes }) => [batchNo, codes]))
  const newParts = newBatches.map((part) => {
    const batchCodes = codesByBatch.get(part.batchNo)?.slice(0, part.count) ?? []
    for (const code of batchCodes) remainingCodes.splice(remainingCodes.indexOf(code), 1)
    return { ...part, codes: batchCodes }
  })
  return newParts.map((part) => ({
    ...part,
    codes: [...part.codes, ...remainingCodes.splice(0, part.count - part.codes.length)],
  }))
}

/** The parts of a line without the pieces beyond `wanted`. Where only some go, those with codes must be scanned out. */
export function withoutExcess(parts: readonly Part[], wanted: number): Part[] {
  let excess = countIn(parts) - wanted
  const reducedParts = parts.map((part) => {
    const removedCount = Math.min(excess, wanted ? part.count - part.codes.length : part.count)
    excess -= removedCount
    return { ...part, count: part.count - removedCount, codes: wanted ? part.codes : [] }
  })
  return reducedParts.filter(({ count }) => count)
}

/** The counted pieces, by line. Goods that are no longer on the bill get lines of their own, with a quantity of 0. */
export function partsOf(lines: readonly ScanLine[], counts: readonly CountedRow[], codes: readonly CodeRow[]) {
  const byKey = new Map(lines.map((line) => [line.key, line]))
  const ownCodes = new Map<string, string[]>()
  for (const row of codes) ownCodes.set(keyOf(row), [...(ownCodes.get(keyOf(row)) ?? []), row.code])
  const strays: ScanLine[] = []
  const parts = new Map<string, Part[]>()
  for (const { count, ...row } of counts) {
    let line = byKey.get(keyOf(row)) ?? byKey.get(String(row.skuId))
    if (!line) {
      line = storedLine({ ...row, qty: 0, pickQty: 0, uniqueMgt: false, lotMgt: false })
      byKey.set(line.key, line)
      strays.push(line)
    }
    const part = { batchNo: row.batchNo, count, codes: ownCodes.get(keyOf(row)) ?? [] }
    parts.set(line.key, [...(parts.get(line.key) ?? []), part])
  }
  return { parts, strays }
}

/** A counted line whose bill lacks fewer pieces than when the counts were submitted. */
export interface Doubt {
  line: ScanLine
  sentQty: number
  openQty: number
}

/**
 * The lines of a submission without an answer, if it may have been booked: the open quantity of each has shrunk by at
 * least what was sent. But a colleague may have booked the same goods, so only the clerk can say.
 */
export function doubtsOf(
  linesBefore: readonly ScanLine[],
  linesNow: readonly ScanLine[],
  parts: ReadonlyMap<string, Part[]>,
): Doubt[] {
  const openQtyByKey = new Map(linesNow.map(({ key, qty }) => [key, qty]))
  const sentLines = linesBefore
    .filter(({ key }) => parts.has(key))
    .map((line) => ({ line, sentQty: countIn(parts.get(line.key)), openQty: openQtyByKey.get(line.key) ?? 0 }))
  return sentLines.every(({ line, sentQty, openQty: left }) => FLOAT_CALC.subtract(line.qty, left) >= sentQty)
    ? sentLines
    : []
}

/** The name on the label, with the batch where the bill names one. */
export const nameOf = ({
  productName,
  productSpec,
  batchNo,
}: Pick<ScanLine, 'productName' | 'productSpec' | 'batchNo'>) =>
  withBatch([productName, productSpec].filter((text) => text && text !== '-').join(' '), batchNo)

export interface SizeCount {
  size: string
  counted: number
  wanted: number
  /** The quantity on the bill. A review only wants the pieces that were picked. */
  ordered: number
}

/** The lines of one product in one colour. */
export interface ScanGroup extends Omit<SizeCount, 'size'> {
  key: string
  productCode: string
  productName: string
  colorName: string
  sizes: SizeCount[]
}

function add(sum: Omit<SizeCount, 'size'>, counted: number, wanted: number, ordered: number) {
  sum.counted = FLOAT_CALC.add(sum.counted, counted)
  sum.wanted = FLOAT_CALC.add(sum.wanted, wanted)
  sum.ordered = FLOAT_CALC.add(sum.ordered, ordered)
}

/** Groups, and the sizes in them, are in the order of their first lines. */
export function groupsOf(
  lines: readonly ScanLine[],
  countOf: (line: ScanLine) => number,
  wantedOf: (line: ScanLine) => number,
): ScanGroup[] {
  const groups = new Map<string, ScanGroup>()
  let group: ScanGroup | undefined
  for (const line of lines) {
    const { productCode, productName, colorName } = line
    // In a list of thousands of lines, most are next to others of their group.
    if (group?.productCode !== productCode || group.colorName !== colorName) {
      const key = `${productCode}_${colorName}`
      group = groups.get(key) ?? {
        ...{ key, productCode, productName, colorName },
        ...{ counted: 0, wanted: 0, ordered: 0, sizes: [] },
      }
      groups.set(key, group)
    }
    const name = line.size || '-'
    let size = group.sizes.find((other) => other.size === name)
    if (!size) group.sizes.push((size = { size: name, counted: 0, wanted: 0, ordered: 0 }))
    const counted = countOf(line)
    const wanted = wantedOf(line)
    add(group, counted, wanted, line.qty)
    add(size, counted, wanted, line.qty)
  }
  return [...groups.values()]
}
