import { call, ServerError, showError, withLists } from '@/api'
import { serverTime } from '@/common'
import { insertSql, tableSchemas } from '@/localdb'
import { wording } from '@/platform'
import { kept, state } from '@/store'
import { calcGlobalProgress, EACH_PAGE, persistTaskCache } from './downloadTaskHelpers'
import { resourceOf, type Kind } from './kinds'
import { noteDownload } from './downloadRecords'
import { askContinue, withRetry, stopped } from './requests'
import { insertStockingDetail, concernsOneOrder } from './stocktakingLines'

interface Row extends Record<string, unknown> {
  id: number
  billCode: string
  groupId?: number
}

interface Page {
  items: Row[]
  totalCount: number
}

/** The server's clock; a handheld's may be hours off. */
const timeOf = (headers: Headers) => new Date(Date.parse(headers.get('date') ?? '') || serverTime()).toISOString()

/** Several of the last rows are remembered, since the very last one may be deleted. */
const rememberedCount = 10

/** Downloads the rest of one kind. Each page is stored completely before it counts as done. */
export async function downLoad(kind: Kind, signal: AbortSignal) {
  const { isCounted } = resourceOf(kind)
  const cache = state.downLoadTaskCache
  const task = cache.tasks[kind]
  const progress = cache.progressData[kind]
  const keys = tableSchemas[kind].uniqueKeys?.split(', ').filter((name) => name !== 'groupId') ?? ['id']
  const keyOf = (row: Row) => keys.map((name) => row[name]).join('/')
  const skipName = 'skipCount' in task.httpParams ? 'skipCount' : 'SkipCount'

  async function request(MaxResultCount: number, skip = task.skipCount, headers?: (headers: Headers) => void) {
    const params = { ...task.httpParams, [skipName]: skip, MaxResultCount }
    const options = { signal, headers, quiet: true }
    return withLists(await call[task.httpType]<Page>(task.portSetting, task.method, params, options), 'items')
  }

  /** Tries again for as long as the user wants it. */
  async function insist<T>(work: () => Promise<T>): Promise<T> {
    for (;;) {
      try {
        return await withRetry(signal, work)
      } catch (error) {
        if (signal.aborted) throw error
        showError(error)
        await askContinue()
      }
    }
  }

  /** The number of rows, and the server's time: this download covers changes up to then, the next one later changes. */
  async function getTotal() {
    const { totalCount } = await request(1, task.skipCount, (headers) => (task.date = timeOf(headers)))
    progress.totalCount = totalCount
    if (task.httpParams.modifiedDateEnd) task.httpParams.modifiedDateEnd = task.date
  }

  function calcProgress() {
    progress.currentCount = task.skipCount
    cache.progress = calcGlobalProgress(cache.progressData)
    persistTaskCache()
  }

  function advance(rows: Row[]) {
    // The next download may already have requested this page.
    if (signal.aborted) throw stopped()
    task.skipCount += rows.length
    task.lastRows = [...(task.lastRows ?? []), ...rows.slice(-rememberedCount).map(keyOf)].slice(-rememberedCount)
    calcProgress()
  }

  async function store(rows: Row[]) {
    // Parsing the answer took time: let the screen update first.
    await new Promise((resolve) => setTimeout(resolve))
    // Somebody else may have signed in.
    if (signal.aborted) throw stopped()
    const groupId = kept.USER_INFO.get()?.groupId
    const records = rows.map((row) => ({ ...row, groupId: row.groupId ?? groupId }))
    await insertSql(kind, records, { replace: true })
    if (!isCounted) return advance(rows)
    for (const row of rows) {
      if (!(await bringLines(row))) (task.missing ??= []).push({ id: row.id, billCode: row.billCode })
      advance([row])
    }
  }

  /** Brings the lines of one order. The others mustn't wait for it. */
  async function bringLines({ id, billCode }: Pick<Row, 'id' | 'billCode'>) {
    try {
      await insertStockingDetail(id, billCode, signal)
      return true
    } catch (error) {
      if (signal.aborted || !concernsOneOrder(error)) throw error
      return false
    }
  }

  async function bringMissing() {
    for (const order of task.missing ?? [])
      if (await bringLines(order)) task.missing = task.missing!.filter((other) => other !== order)
    if (task.missing?.length)
      throw new ServerError(
        task.missing
          .map(({ billCode }) =>
            wording.value(['linesOfCountMissing', '盘点单 {0} 明细获取失败, 数据同步未完成', billCode]),
          )
          .join('\n'),
      )
  }

  /** The next page, requested while the last one is being stored. A failed request counts as not sent. */
  let prefetchedPage: Promise<Page | undefined> | undefined
  async function nextPage() {
    const requestedPage = prefetchedPage
    prefetchedPage = undefined
    return (await requestedPage) ?? request(EACH_PAGE, pageStart())
  }
  /** Each page begins with the last known row, which shows whether rows have moved, even if the list has the same length. */
  const pageStart = () => Math.max(0, task.skipCount - (task.lastRows?.length ? 1 : 0))

  if (!task.date) await insist(getTotal)
  for (let hasMore = true; hasMore;) {
    const { items, totalCount } = await insist(nextPage)
    progress.totalCount = totalCount
    const from = pageStart()
    const lastKnownIndex = items.findLastIndex((row) => task.lastRows?.includes(keyOf(row)))
    if (from && task.lastRows && lastKnownIndex < 0) {
      // Deleted rows have moved later ones into the part that was already read.
      task.skipCount = Math.max(0, task.skipCount - EACH_PAGE)
      continue
    }
    const end = from + items.length
    hasMore = items.length > 0 && end < totalCount
    // Storing the lines of a page of orders can take minutes: the next page would be out of date by then.
    if (hasMore && !isCounted) prefetchedPage = request(EACH_PAGE, end - 1).catch(() => undefined)
    const rowsToSkip = lastKnownIndex === 0 ? 1 : 0
    task.skipCount = from + rowsToSkip
    await store(items.slice(rowsToSkip))
  }

  await bringMissing()
  await noteDownload(kind, task)
  if (signal.aborted) throw stopped()
  delete cache.tasks[kind]
  calcProgress()
}
