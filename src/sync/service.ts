import { watch } from 'vue'
import { showError } from '@/api'
import { patch } from '@/common'
import {
  buildDiagnostic,
  checkDbByVersion,
  currentVersionCode,
  errMsg,
  openSqlite,
  postInvLog,
  type InvLogEntry,
} from '@/localdb'
import { device, dialogs, events, toast } from '@/platform'
import { kept, state } from '@/store'
import { bringCountNeeds } from './countNeeds'
import { downLoad } from './downLoad'
import {
  clearTaskCache,
  persistTaskCache,
  PROGRESS_COMPLETE,
  PROGRESS_DEFAULT,
  TASK_STATUS,
} from './downloadTaskHelpers'
import type { SyncScope } from './keys'
import { newTask, type Kind } from './kinds'
import { isOurs, ownerNow, clearForeignData } from './downloadRecords'
import { withRetry } from './requests'
export type { SyncScope } from './keys'

const cache = state.downLoadTaskCache
const isRunning = () => cache.status === TASK_STATUS.RUNNING
let run = new AbortController()

// Cancels the open requests when the download is ended, for example by a sign-out.
watch(isRunning, (running) => running || run.abort(), { flush: 'sync' })
events.on('TOKEN_UPDATED', () => {
  if (isRunning() && cache.owner !== ownerNow()) pauseDownload()
})

function setStatus(status: number) {
  cache.status = status
  persistTaskCache()
}

/** Pauses the download; the rest can be downloaded later, also after a restart. */
export const pauseDownload = () => setStatus(TASK_STATUS.IDLE)

export function cancelDownload() {
  patch(cache, { progress: PROGRESS_DEFAULT, status: TASK_STATUS.IDLE, tasks: {}, progressData: {} })
  clearTaskCache()
}

/** Continues with everything that is left. */
export async function resumeDownload(): Promise<void> {
  run.abort()
  run = new AbortController()
  const { signal } = run
  setStatus(TASK_STATUS.RUNNING)
  async function bring(kind: Kind) {
    if (kind === 'stocktaking') await withRetry(signal, bringCountNeeds)
    await downLoad(kind, signal)
  }
  const outcomes = await Promise.allSettled((Object.keys(cache.tasks) as Kind[]).map(bring))
  if (signal.aborted) return
  const failures = outcomes.flatMap((outcome) => (outcome.status === 'rejected' ? [outcome.reason] : []))
  if (failures.length) {
    failures.forEach((reason) => showError(reason))
    pauseDownload()
    return continueSyncData()
  }
  cache.progress = PROGRESS_COMPLETE
  setStatus(TASK_STATUS.FINISHED)
  toast('数据同步完成', { icon: 'success' })
}

/** Offers to continue an interrupted download, to the user who started it. */
export async function continueSyncData(): Promise<void> {
  if (isRunning() || !Object.keys(cache.tasks).length) return
  if (cache.owner !== ownerNow()) return cancelDownload()
  // Another window may be downloading.
  if (
    !(await openSqlite().then(
      () => true,
      () => false,
    ))
  )
    return
  const goesOn = await dialogs.confirm({
    title: '提示',
    content: '上次有未完成任务，是否继续下载？',
    confirmText: '继续下载',
    cancelText: '取消下载',
  })
  return goesOn ? resumeDownload() : cancelDownload()
}

export async function syncData(kinds: { value: Kind; date: string }[], { stocktakingDtlType, ...scope }: SyncScope) {
  if (isRunning()) return
  cancelDownload()
  patch(cache, {
    status: TASK_STATUS.RUNNING,
    stocktakingProgress: PROGRESS_DEFAULT,
    stocktakingDtlType,
    owner: ownerNow(),
  })
  const downloadScope = { ...scope, ouId: Number(kept.ouId.get()), isStoreUser: Number(kept.platformType.get()) === 2 }
  try {
    for (const { value } of kinds) await clearForeignData(value)
  } catch (error) {
    cancelDownload()
    return showError(error)
  }
  for (const { value, date } of kinds) {
    cache.tasks[value] = newTask(value, { ...downloadScope, date })
    cache.progressData[value] = { currentCount: 0, totalCount: null }
  }
  await resumeDownload()
}

async function addInvLog(entry: Partial<InvLogEntry>) {
  try {
    await postInvLog([entry])
  } catch (error) {
    console.error('addInvLog 上报日志失败:', error)
  }
}

function reportMigration(error: unknown) {
  const { brand, model = device.model, system, deviceId } = state.systemInfo
  const details = { message: errMsg(error), stack: String((error as Error)?.stack ?? '').slice(0, 500) }
  return addInvLog({
    apiKey1: 'checkDbByVersion',
    apiKey2: String(currentVersionCode.get() ?? ''),
    content: '本地数据库更新(表结构迁移)失败',
    remark: details.message,
    contentTwo: JSON.stringify(
      buildDiagnostic({ ...details, device: { platform: device.platform, brand, model, system, deviceId } }),
    ),
  })
}

/** After a sign-in: migrates the local database, then offers to continue an interrupted download. */
export async function dbHandler() {
  try {
    await checkDbByVersion()
  } catch (error) {
    console.error('checkDbByVersion 本地数据库更新失败:', error)
    void reportMigration(error)
    const reason = errMsg(error)
    const advice = '本地数据库更新失败, 请重启App重试; 若仍未恢复请联系客服。'
    await dialogs.alert({ title: '提示', content: reason ? `${advice}(${reason})` : advice })
  }
  // Other data is removed at sign-out, but orders stay.
  if (isOurs('stocktaking')) bringCountNeeds().catch((error) => console.error('rights and settings of a count', error))
  await continueSyncData()
}
