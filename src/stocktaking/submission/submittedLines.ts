import { call, rowsFrom } from '@/api'
import { FLOAT_CALC } from '@/common'
import type { OrderHeader } from '../order'
import { orderPath } from '../service'

/** A line as the back end has it, with what all devices have submitted of it. */
export interface SubmittedLine extends Record<string, unknown> {
  skuId: number
  batchNo?: string
  locationCode?: string
  firstQty: number
  invQty: number
  spec?: string
}

interface Page {
  items: SubmittedLine[]
  totalCount: number
  /** The pieces of all pages, if the service says. */
  totalQty?: number
}

const pageSize = 500
/** How many pages of a long order are loaded at once, so that some bandwidth is left. */
const atOnce = 4

/** One page of lines, in zones or outside. */
export async function submittedPage(
  id: number,
  inZones: boolean,
  skipCount: number,
  maxResultCount = pageSize,
  options?: { quiet: boolean },
): Promise<Page> {
  type Answer = { pagedResultDtoList: Omit<Page, 'totalQty'>; totalDto?: { firstQty?: number } }
  const { pagedResultDtoList, totalDto } = await call.post<Answer>(
    'inventoryPort',
    orderPath(inZones ? 'PagingZoning' : 'Paging'),
    { id, skipCount, maxResultCount },
    options,
  )
  const sum = totalDto?.firstQty ?? undefined
  const items = rowsFrom(pagedResultDtoList)
  const totalCount = pagedResultDtoList?.totalCount ?? skipCount + items.length
  return { items, totalCount, totalQty: sum === undefined ? sum : Number(sum) }
}

/** All lines of zones, or all those outside. */
export async function submittedIn(id: number, inZones: boolean, options?: { quiet: boolean }) {
  const { items, totalCount } = await submittedPage(id, inZones, 0, pageSize, options)
  const skips = Array.from({ length: Math.ceil(totalCount / pageSize) - 1 }, (_, index) => (index + 1) * pageSize)
  const lines = [...items]
  while (skips.length) {
    const pages = await Promise.all(
      skips.splice(0, atOnce).map((skip) => submittedPage(id, inZones, skip, pageSize, options)),
    )
    lines.push(...pages.flatMap((page) => page.items))
  }
  return lines
}

/**
 * All pieces in zones, or all those outside. `page` is one that was loaded before. If the service returns no total, the
 * lines are added up.
 */
export async function submittedQty(id: number, inZones: boolean, options?: { quiet: boolean }, page?: Page) {
  const { items, totalCount, totalQty } = page ?? (await submittedPage(id, inZones, 0, 1, options))
  if (totalQty !== undefined) return totalQty
  const lines = items.length < totalCount ? await submittedIn(id, inZones, options) : items
  return lines.reduce((sum, { firstQty }) => FLOAT_CALC.add(sum, Number(firstQty || 0)), 0)
}

/** Whether anybody has submitted pieces. Usually the total or the first line is enough to know. */
export async function isAnySubmitted(id: number, inZones: boolean, options?: { quiet: boolean }) {
  for (let [skip, take] = [0, 1]; ; [skip, take] = [skip + take, pageSize]) {
    const { items, totalCount, totalQty } = await submittedPage(id, inZones, skip, take, options)
    if (totalQty !== undefined) return !!totalQty
    if (items.some(({ firstQty }) => Number(firstQty))) return true
    if (skip + take >= totalCount) return false
  }
}

/** All that the back end has of an order. */
export const submittedLines = async ({ id, zoning }: Pick<OrderHeader, 'id' | 'zoning'>) =>
  (await Promise.all((zoning ? [false, true] : [false]).map((inZones) => submittedIn(id, inZones)))).flat()

/**
 * Goods in the books of which no piece was counted, because none was found or nobody has looked. The order sets their
 * stock to 0.
 */
export function notCounted(lines: Pick<SubmittedLine, 'skuId' | 'batchNo' | 'firstQty' | 'invQty'>[]) {
  const quantitiesByKey = new Map<string, { counted: number; book: number }>()
  for (const { skuId, batchNo, firstQty, invQty } of lines) {
    const key = `${skuId}/${batchNo ?? ''}`
    quantitiesByKey.set(key, {
      counted: (quantitiesByKey.get(key)?.counted ?? 0) + Number(firstQty),
      book: Number(invQty),
    })
  }
  const uncountedGoods = [...quantitiesByKey.values()].filter(({ counted, book }) => !counted && book > 0)
  return {
    lines: uncountedGoods.length,
    pieces: uncountedGoods.reduce((sum, { book }) => FLOAT_CALC.add(sum, book), 0),
  }
}

type Counted = Pick<SubmittedLine, 'skuId' | 'locationCode' | 'firstQty'>[]

/**
 * The number of SKUs and pieces of which the back end has more (1) or fewer (-1) than `ownQtyBySku`, which this
 * device knows to be there.
 */
function differing(lines: Counted, ownQtyBySku: Map<number, number>, sign: 1 | -1) {
  const backEndQtyBySku = new Map<number, number>()
  for (const { skuId, firstQty } of lines.filter((line) => !line.locationCode)) {
    backEndQtyBySku.set(Number(skuId), FLOAT_CALC.add(backEndQtyBySku.get(Number(skuId)) ?? 0, Number(firstQty)))
  }
  const differences = [...ownQtyBySku]
    .map(([skuId, qty]) => sign * FLOAT_CALC.subtract(backEndQtyBySku.get(skuId) ?? 0, qty))
    .filter((qty) => qty > 0)
  return { skus: differences.length, pieces: differences.reduce((sum, qty) => FLOAT_CALC.add(sum, qty), 0) }
}

/** Pieces that colleagues have counted of the goods that this device is about to replace. */
export const colleaguesPieces = (lines: Counted, ownQtyBySku: Map<number, number>) => differing(lines, ownQtyBySku, 1)

/**
 * Pieces that were submitted from this device but no longer exist on the back end, because somebody has replaced them
 * or started the order again.
 */
export const vanishedPieces = (lines: Counted, ownQtyBySku: Map<number, number>) => differing(lines, ownQtyBySku, -1)
