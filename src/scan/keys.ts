export type ScanSource = 'HID_KEYBOARD' | 'PDA_BROADCAST' | 'NATIVE_EVENT' | 'CAMERA_NATIVE' | 'RFID' | 'EXTERNAL'

export interface Scan {
  code: string
  /** When the code arrived, on the clock of `performance.now()`. */
  timestamp: number
  source: ScanSource
  /** The same on the calendar's clock, which a reload doesn't set back. */
  at: number
  /** What the page's `context` said when the code arrived. */
  context?: unknown
}

/** A code that did not count, until somebody has seen it. */
export interface RefusedCode {
  code: string
  reason: string
  /** The goods that it stands for, where they are known. */
  goods?: string
  /** When it was refused. */
  at: number
  /** Its window was going, and nobody has looked it up: the next one does. */
  scan?: Scan
}

/** What the camera page says about a code it has read. */
export interface CameraCode {
  code: string
  /** The user wants to read one code after the other. */
  isContinueScan?: true
}

/** What a document asks the RFID page. */
export interface RfidConfig {
  billCode: string
  /** 1 transfer-out, 2 transfer receipt or purchase stock-in, 3 other outbound, 4 other inbound, 5 stocktaking, 6 purchase return. */
  billType: 1 | 2 | 3 | 4 | 5 | 6
  /** "rfidSave": the rows come by that event. Without it they come in storage as `rfidResult`. */
  emitKey?: 'rfidSave' | ''
  qtyKey?: string
  isZoning?: boolean
  /** The zone that is counted. */
  locationCode?: string
  /** Comes back with `rfidSave`, so that one of several open documents knows its own rows. */
  pageKey?: string
}

/** What was read of one SKU. */
export interface RfidRow {
  skuId: number
  skuCode: string
  qty: number
  productUniqueCode: string[]
  retailPrice: number
  batchNo: string
}

declare module '@/platform/events' {
  interface AppEvents {
    /** The camera page goes on reading (true) or stops. After each code it waits for this word. */
    doScan: [go: true | 'stop']
    /** The names under which pages have the camera page hand over its codes. */
    handleScan: [CameraCode]
    scan: [CameraCode]
    BarCodeCheckData: [CameraCode]
    SCAN_EVENT_NAME: [CameraCode]
    rfidSave: [rows: RfidRow[], pageKey?: string]
    /** The document has taken the rows of the scan or RFID page, which may go now. */
    fastSaveEnd: []
    /** A code from the scan engine of a handheld, as it was broadcast. */
    scancode: [{ code: string }]
    /** A code from the scan service that `initNativeScan` starts. */
    NativeScanEvent: [{ code: string }]
  }
}
