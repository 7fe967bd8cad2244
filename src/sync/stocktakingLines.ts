import { call, ReportedError, ServerError, withLists } from '@/api'
import { addLinesFromOffice, hasNewCounts } from '@/stocktaking'
import { state } from '@/store'
import { calcStocktakingProgress, EACH_PAGE } from './downloadTaskHelpers'
import { withRetry } from './requests'

interface Line extends Record<string, unknown> {
  spec?: string
}

async function pageOfLines(id: number, skipCount: number, signal: AbortSignal) {
  const body = { id, skipCount, maxResultCount: EACH_PAGE }
  type Answer = { pagedResultDtoList: { items: Line[]; totalCount: number } }
  const ask = () => call.post<Answer>('inventoryPort', 'InvStockcountManagement/Paging', body, { signal, quiet: true })
  return withLists((await withRetry(signal, ask)).pagedResultDtoList, 'items')
}

/**
 * Whether the lines of one order were answered with an error: those of the others may still arrive. No answer at all
 * concerns them all.
 */
export const concernsOneOrder = (error: unknown) =>
  error instanceof ServerError || (error instanceof ReportedError && error.status >= 400)

/**
 * Downloads the lines of one order. Lines that were counted on this device stay, and missing ones are added. When the back end's
 * lines are preferred ("pc"), they replace local ones without new counts.
 */
export async function insertStockingDetail(id: number, billCode: string, signal: AbortSignal) {
  const cache = state.downLoadTaskCache
  const isReplaced = cache.stocktakingDtlType === 'pc' && !(await hasNewCounts(billCode))
  let skip = 0
  let total: number
  do {
    const { items, totalCount } = await pageOfLines(id, skip, signal)
    total = totalCount
    cache.stocktakingProgress = calcStocktakingProgress(skip + items.length, total)
    const lines = items.map((line) => ({
      ...line,
      specName: line.spec,
      supplierName: '',
      basProductPropertyRpcDtos: '[]',
    }))
    // Zones stay, since their lines aren't part of this download.
    await addLinesFromOffice(billCode, lines, skip || !isReplaced ? undefined : 'outsideZones')
    skip += EACH_PAGE
  } while (skip < total)
}
