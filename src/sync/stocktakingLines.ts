import { call, ReportedError, ServerError } from '@/api'
import { deleteInformation, insertSqlBatch, selectInformation, selectSQL } from '@/localdb'
import { storage, toast } from '@/platform'
import { state } from '@/store'
import { calcStocktakingProgress, EACH_PAGE } from './downloadTaskHelpers'
import { patiently, stopped } from './requests'

storage.place('large', 'linesAsCame')

interface Line extends Record<string, unknown> {
  spec?: string
}

/** Changes with any count. */
async function sumOf(billCode: string) {
  const sql = "SELECT count(*) || ' ' || total(firstQty) || ' ' || total(firstQty * rowid) AS sum FROM stocktakingDetail WHERE billCode = ?"
  return String((await selectSQL({ sql, values: [billCode] }))[0].sum)
}

/** Whether the device holds nothing that the back end lacks: no line was counted here since they came, or all were submitted. */
async function holdsNothingNew(billCode: string) {
  if ((await selectInformation('stocktakingSubmitRecord', { billCode })).length) return true
  const lines = await selectInformation('stocktakingDetail', { billCode }, { MaxResultCount: 1 })
  return !lines.total || storage.get('linesAsCame')?.[billCode] === (await sumOf(billCode))
}

export const forgetLinesAsCame = () => storage.remove('linesAsCame')

async function pageOfLines(id: number, billCode: string, skipCount: number, signal: AbortSignal) {
  const body = { id, skipCount, maxResultCount: EACH_PAGE }
  type Answer = { pagedResultDtoList: { items: Line[]; totalCount: number } }
  try {
    const ask = () => call.post<Answer>('inventoryPort', 'InvStockcountManagement/Paging', body, { signal, quiet: true })
    return (await patiently(signal, ask)).pagedResultDtoList
  } catch (error) {
    if (!(error instanceof ReportedError || error instanceof ServerError)) throw error
    toast(`盘点单 ${billCode} 明细获取失败, 数据同步未完成`)
    throw stopped()
  }
}

/**
 * Downloads the lines of one order. What was counted on this device stays, and lines that it lacks are added. With
 * the back end's lines preferred ("pc") they take the place of local ones that hold nothing new.
 */
export async function insertStockingDetail(id: number, billCode: string, signal: AbortSignal) {
  const cache = state.downLoadTaskCache
  const nothingNew = await holdsNothingNew(billCode)
  let skip = 0
  let total: number
  do {
    const { items, totalCount } = await pageOfLines(id, billCode, skip, signal)
    total = totalCount
    cache.stocktakingProgress = calcStocktakingProgress(skip + items.length, total)
    // Zones stay: what they hold doesn't come back with these lines.
    if (!skip && nothingNew && cache.stocktakingDtlType === 'pc') await deleteInformation('stocktakingDetail', { billCode, locationCode: '' })
    await insertSqlBatch(
      'stocktakingDetail',
      items.map((line) => ({ ...line, billCode, specName: line.spec, locationCode: '', supplierName: '', basProductPropertyRpcDtos: '[]' })),
    )
    if (nothingNew) storage.set('linesAsCame', { ...storage.get('linesAsCame'), [billCode]: await sumOf(billCode) })
    skip += EACH_PAGE
  } while (skip < total)
}
