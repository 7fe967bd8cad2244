import { closeSQL, deleteInformation, insertSql, selectInformation } from '@/localdb'
import { stored } from '@/platform'
import { forgetCounts } from '@/stocktaking'
import { kept, state, type DownloadTask } from '@/store'
import { clearTaskCache, persistTaskCache } from './downloadTaskHelpers'
import { resourceOf, type Kind } from './kinds'

/** For whom each kind was last downloaded. Large, so that it survives a killed app like the download itself. */
const downloadedFor = stored<Partial<Record<Kind, string>>>('downloadedFor', { in: 'large', until: 'removed' })

/** Identifies what one user may see: user, organisation and group. */
export const ownerNow = () => [kept.USER_INFO.get()?.groupId, kept.ouId.get(), kept.userId.get()].join('/')

/** Whether this kind was downloaded for the present user. */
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

/** Deletes the data of another user, group or organisation. Counts stay, whoever made them. */
export async function clearForeignData(kind: Kind) {
  if (isOurs(kind)) return
  await deleteInformation('record', { tableName: kind })
  if (!resourceOf(kind).isCounted) await deleteInformation(kind)
  downloadedFor.set({ ...downloadedFor.get(), [kind]: ownerNow() })
}

/** The next download of this kind covers changes since the start of this one. */
export async function noteDownload(kind: Kind, { date, stockId, shopId, httpParams }: DownloadTask) {
  await deleteInformation('record', resourceOf(kind).isOfStock ? { tableName: kind, stockId } : { tableName: kind })
  const { modifiedDateStart: beforeDate = '', modifiedDateEnd: afterDate = '' } = httpParams
  await insertSql('record', { tableName: kind, stockId, shopId, date, beforeDate, afterDate })
}

/** Deletes downloaded data, and for orders also what was counted. */
export async function clearDownloads(kinds: readonly Kind[]) {
  const { tasks, progressData } = state.downLoadTaskCache
  for (const kind of kinds) {
    // Otherwise an interrupted download would continue in the middle.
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
