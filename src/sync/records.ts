import { closeSQL, deleteInformation, insertSql, selectInformation } from '@/localdb'
import { stored } from '@/platform'
import { forgetCounts } from '@/stocktaking'
import { kept, state, type DownloadTask } from '@/store'
import { clearTaskCache, persistTaskCache } from './downloadTaskHelpers'
import { resourceOf, type Kind } from './kinds'

/** For whom each kind was last downloaded. Without it a download that outlived a killed app would begin anew. */
const downloadedFor = stored<Partial<Record<Kind, string>>>('downloadedFor', { in: 'large', until: 'removed' })

/** What one user sees in one organisation of one group. */
export const ownerNow = () => [kept.USER_INFO.get()?.groupId, kept.ouId.get(), kept.userId.get()].join('/')

/** Whether the device has this kind for whoever works here now. */
export const isOurs = (kind: Kind) => downloadedFor.get()?.[kind] === ownerNow()

/** When each kind was last downloaded for this user and warehouse. */
export async function lastDownloads(stockId: number): Promise<(kind: Kind) => string> {
  const rows = await selectInformation('record')
  return (kind) => {
    const row = isOurs(kind)
      ? rows.find(
          (row) => row.tableName === kind && (!resourceOf(kind).isOfStock || Number(row.stockId || 0) === stockId),
        )
      : undefined
    return row?.date ?? ''
  }
}

/** Data of another user, group or organisation makes room. Counts stay, whoever made them. */
export async function takeOver(kind: Kind) {
  if (isOurs(kind)) return
  await deleteInformation('record', { tableName: kind })
  if (!resourceOf(kind).isCounted) await deleteInformation(kind)
  downloadedFor.set({ ...downloadedFor.get(), [kind]: ownerNow() })
}

/** The next download of this kind begins where this one did. */
export async function noteDownload(kind: Kind, { date, stockId, shopId, httpParams }: DownloadTask) {
  await deleteInformation('record', resourceOf(kind).isOfStock ? { tableName: kind, stockId } : { tableName: kind })
  const { modifiedDateStart: beforeDate = '', modifiedDateEnd: afterDate = '' } = httpParams
  await insertSql('record', { tableName: kind, stockId, shopId, date, beforeDate, afterDate })
}

/** Deletes what was downloaded, and for orders what was counted too. */
export async function clearDownloads(kinds: readonly Kind[]) {
  const { tasks, progressData } = state.downLoadTaskCache
  for (const kind of kinds) {
    // An interrupted download would go on in the middle.
    delete tasks[kind]
    delete progressData[kind]
    await deleteInformation('record', { tableName: kind })
    await deleteInformation(kind)
    if (resourceOf(kind).isCounted) await forgetCounts()
  }
  if (Object.keys(tasks).length) persistTaskCache()
  else clearTaskCache()
  await closeSQL()
}
