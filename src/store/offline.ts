import { kept, type DownloadTasks, type Row } from './kept'
export type { DownloadTask, DownloadTasks } from './kept'

const localTables = [
  'brand',
  'commodityClass',
  'stock',
  'product',
  'stocktaking',
  'stocktakingDetail',
  'stocktakingSubmitRecord',
  'stocktakingZoneRecord',
  'uniqueRecord',
  'batchRecord',
  'record',
]

const noTasks = (): DownloadTasks => ({
  startTime: '',
  endTime: '',
  progressData: {},
  progress: '0.0%',
  status: 0,
  tasks: {},
  owner: '',
  stocktakingDtlType: 'pc',
  stocktakingProgress: '0.0%',
})

/** Offline capture and scanning. Nothing in this app fills `DBImitate`. */
export const offline = () => ({
  DBImitate: kept.DBImitate.get() ?? Object.fromEntries(localTables.map((name) => [name, []])),
  downLoadTaskCache: noTasks(),
  /** The position of the floating progress box; -1 until it has been placed. */
  progressBox: { left: -1, top: -1 },
  zoneData: [] as Row[],
  scanSkuList: [] as Row[],
})
