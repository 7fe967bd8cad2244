import { storage } from '@/platform'

type Row = Record<string, unknown>

/** One kind of data that is not yet complete, with all that its next page takes. */
export interface DownloadTask {
  portSetting: 'basicPort' | 'inventoryPort' | 'invrePort'
  method: string
  httpType: 'get' | 'post'
  httpParams: Row
  skipCount: number
  /** When it began, by the server's clock; empty until the server has answered. */
  date: string
  stockId: number
  shopId: number
}

/** A download of master data: what runs, how far it is, and what is left after an interruption. */
export interface DownloadTasks {
  startTime: string
  endTime: string
  /** By kind; the total is null until it is known. */
  progressData: Record<string, { currentCount: number; totalCount: number | null }>
  progress: string
  /** 0 idle, 1 running, 2 finished. */
  status: number
  /** By kind. */
  tasks: Record<string, DownloadTask>
  /** For whom: nobody else goes on with it. */
  owner: string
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
  owner: '',
  stocktakingDtlType: 'pc',
  stocktakingProgress: '0.0%',
})

/** What is left from the run before. Nothing is running yet, whatever the app was doing when it ended. */
function leftOver(): DownloadTasks {
  const stored = { ...noTasks(), ...storage.get('downLoadTaskCache') }
  return stored.status === 1 ? { ...stored, status: 0 } : stored
}

/** Offline capture and scanning. */
export const offline = () => ({
  DBImitate: storage.get('DBImitate') ?? (Object.fromEntries(localTables.map((name) => [name, []])) as unknown as TableRows),
  downLoadTaskCache: leftOver(),
  /** Where the floating progress box stands; -1 until it has been placed. */
  progressBox: { left: -1, top: -1 },
  zoneData: [] as Row[],
  scanSkuList: [] as Row[],
})
