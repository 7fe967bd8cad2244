export type ScanSource = 'HID_KEYBOARD' | 'PDA_BROADCAST' | 'NATIVE_EVENT' | 'CAMERA_NATIVE' | 'RFID' | 'EXTERNAL'

export interface Scan {
  code: string
  /** When the code arrived, by `performance.now()`. */
  timestamp: number
  source: ScanSource
  /** When the code arrived, as a date. Unlike `timestamp`, this can still be compared after a reload. */
  at: number
  /** The page's `context` when the code arrived. */
  context?: unknown
}

/** A code that didn't count, until the user has seen it. */
export interface RefusedCode {
  code: string
  reason: string
  /** The goods of the code, if they are known. */
  goods?: string
  /** What the user can do about it. */
  advice?: string
  /** When the code was refused. */
  at: number
  /** A scan whose window was closed before the code was looked up. The next window looks it up. */
  scan?: Scan
}

/** What the camera page sends for a code. */
export interface CameraCode {
  code: string
  /** The user wants to scan several codes in a row. */
  isContinueScan?: true
}

/** What a document passes to the RFID page. */
export interface RfidConfig {
  billCode: string
  /** 1 transfer-out, 2 transfer receipt or purchase stock-in, 3 other outbound, 4 other inbound, 5 stocktaking, 6 purchase return. */
  billType: 1 | 2 | 3 | 4 | 5 | 6
  /** "rfidSave": the rows are sent by that event. Otherwise they are stored as `rfidResult`. */
  emitKey?: 'rfidSave' | ''
  qtyKey?: string
  isZoning?: boolean
  /** The zone that is being counted. */
  locationCode?: string
  /**
   * A count may be limited to a brand or a category. The reader needs this, because it also reads tags from the shelves
   * beside them.
   */
  brandId?: number | ''
  categoryId?: number | ''
  /** Returned with `rfidSave`, so that each of several open documents recognises its own rows. */
  pageKey?: string
}

/** The pieces of one SKU that were read. */
export interface RfidRow {
  skuId: number
  skuCode: string
  qty: number
  productUniqueCode: string[]
  retailPrice: number
  discount?: number
  batchNo: string
}

declare module '@/platform/events' {
  interface AppEvents {
    /** Sent to the camera page, which waits for this after each code: true to continue, "stop" to stop. */
    doScan: [go: true | 'stop']
    /** The events by which the camera page sends its codes to other pages. */
    handleScan: [CameraCode]
    scan: [CameraCode]
    BarCodeCheckData: [CameraCode]
    SCAN_EVENT_NAME: [CameraCode]
    rfidSave: [rows: RfidRow[], pageKey?: string]
    /** The document has taken the rows of the scan or RFID page, which can now close. */
    fastSaveEnd: []
    /** A code from a handheld's scan engine, as it was broadcast. */
    scancode: [{ code: string }]
    /** A code from the scan service that `initNativeScan` starts. */
    NativeScanEvent: [{ code: string }]
  }
}
