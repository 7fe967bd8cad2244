import { keptDownload, state, type DownloadTasks } from '@/store'

export const EACH_PAGE = 500
export const PROGRESS_DEFAULT = '0.0%'
export const PROGRESS_COMPLETE = '100.0%'
export const TASK_STATUS = { IDLE: 0, RUNNING: 1, FINISHED: 2 } as const

const percent = (done: number, total: number) =>
  done >= total ? PROGRESS_COMPLETE : `${((done / total) * 100).toFixed(1)}%`

/** The total progress of all kinds; 0 until the size of each is known. */
export function calcGlobalProgress(progressData: DownloadTasks['progressData']): string {
  const kinds = Object.values(progressData)
  if (!kinds.length || kinds.some((kind) => kind.totalCount === null)) return PROGRESS_DEFAULT
  const sum = (field: 'currentCount' | 'totalCount') => kinds.reduce((total, kind) => total + kind[field]!, 0)
  return percent(sum('currentCount'), sum('totalCount'))
}

export const calcStocktakingProgress = (done: number, total?: number) =>
  total ? percent(done, total) : PROGRESS_DEFAULT

/** Stores the state of the download for the next start of the app. */
export const persistTaskCache = () => keptDownload.set(state.downLoadTaskCache)
export const clearTaskCache = () => keptDownload.remove()
