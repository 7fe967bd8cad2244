import { storage } from '@/platform'

type Row = Record<string, unknown>

/** A download of master data: what runs, how far it is, and what is left after an interruption. */
export interface DownloadTasks {
  startTime: string
  endTime: string
  progressData: Record<string, unknown>
  progress: string
  /** 0 idle, 1 running. */
  status: number
  tasks: Record<string, unknown>
  stocktakingDtlType: string
  stocktakingProgress: string
}

/** One list for each local table, for devices that show local rows without a database. */
type TableRows = Record<(typeof localTables)[number], Row[]>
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
] as const

declare module '@/platform/storage' {
  interface StorageKeys {
    DBImitate: TableRows
    downLoadTaskCache: DownloadTasks
  }
}

const noTasks = (): DownloadTasks => ({
  startTime: '',
  endTime: '',
  progressData: {},
  progress: '0.0%',
  status: 0,
  tasks: {},
  stocktakingDtlType: 'pc',
  stocktakingProgress: '0.0%',
})

/** Offline capture and scanning. */
export const offline = () => ({
  DBImitate: storage.get('DBImitate') ?? (Object.fromEntries(localTables.map((name) => [name, []])) as unknown as TableRows),
  downLoadTaskCache: storage.get('downLoadTaskCache') ?? noTasks(),
  /** Where the floating progress box stands; -1 until it has been placed. */
  progressBox: { left: -1, top: -1 },
  zoneData: [] as Row[],
  scanSkuList: [] as Row[],
})
