import { call, showError } from '@/api'
import { insertSql } from '@/localdb'
import { kept, state } from '@/store'
import { calcGlobalProgress, EACH_PAGE, persistTaskCache } from './downloadTaskHelpers'
import type { Kind } from './kinds'
import { noteDownload } from './records'
import { askContinue, patiently, stopped } from './requests'
import { insertStockingDetail } from './stocktakingLines'

interface Row extends Record<string, unknown> {
  id: number
  billCode: string
  groupId?: number
}

interface Page {
  items: Row[]
  totalCount: number
}

/** The sender's clock; that of a handheld may be hours off. */
const timeOf = (headers: Headers) => new Date(Date.parse(headers.get('date') ?? '') || Date.now()).toISOString()

/** Downloads what is left of one kind. Each page is stored as a whole before it counts as done. */
export async function downLoad(kind: Kind, signal: AbortSignal) {
  const cache = state.downLoadTaskCache
  const task = cache.tasks[kind]
  const progress = cache.progressData[kind]
  const skipName = 'skipCount' in task.httpParams ? 'skipCount' : 'SkipCount'

  const request = (MaxResultCount: number, skip = task.skipCount, headers?: (headers: Headers) => void) => {
    const params = { ...task.httpParams, [skipName]: skip, MaxResultCount }
    return call[task.httpType]<Page>(task.portSetting, task.method, params, { signal, headers, quiet: true })
  }

  /** Tries again for as long as the user wants it. */
  async function insist<T>(work: () => Promise<T>): Promise<T> {
    for (;;) {
      try {
        return await patiently(signal, work)
      } catch (error) {
        if (signal.aborted) throw error
        showError(error)
        await askContinue()
      }
    }
  }

  /** How much there is, and what time it is over there: up to then this download reaches, and from then the next. */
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

  function advance(rows: number) {
    // A new run may be on its way with this page already.
    if (signal.aborted) throw stopped()
    task.skipCount += rows
    calcProgress()
  }

  async function store(rows: Row[]) {
    // Reading the reply was a task of its own: the screen has its turn in between.
    await new Promise((resolve) => setTimeout(resolve))
    const groupId = kept.USER_INFO.get()?.groupId
    const records = rows.map((row) => ({ ...row, groupId: row.groupId ?? groupId }))
    await insertSql(kind, records, { replace: true })
    if (kind !== 'stocktaking') return advance(rows.length)
    for (const { id, billCode } of rows) {
      await insertStockingDetail(id, billCode, signal)
      advance(1)
    }
  }

  /** The next page, on its way while the last is being stored. One that failed counts as never asked for. */
  let ahead: Promise<Page | undefined> | undefined
  async function nextPage() {
    const asked = ahead
    ahead = undefined
    return (await asked) ?? request(EACH_PAGE)
  }

  if (!task.date) await insist(getTotal)
  for (let more = true; more;) {
    const { items, totalCount } = await insist(nextPage)
    const gone = progress.totalCount! - totalCount
    progress.totalCount = totalCount
    if (gone > 0 && task.skipCount) {
      // Rows that have left the list since the last page have moved the others up, past our place.
      task.skipCount = Math.max(0, task.skipCount - gone)
      continue
    }
    const end = task.skipCount + items.length
    more = items.length > 0 && end < totalCount
    // The lines of a page of orders can take minutes: the next would be out of date.
    if (more && kind !== 'stocktaking') ahead = request(EACH_PAGE, end).catch(() => undefined)
    await store(items)
  }

  await noteDownload(kind, task)
  if (signal.aborted) throw stopped()
  delete cache.tasks[kind]
  calcProgress()
}
