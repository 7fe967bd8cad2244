import { storage } from '@/platform'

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

declare module '@/platform/storage' {
  interface StorageKeys {
    rfidConfig: RfidConfig
    rfidResult: RfidRow[]
    /** The RFID page has changed the local lines of a stocktaking order. */
    rfidFlag: boolean
  }
}
storage.place('session', 'rfidConfig', 'rfidResult', 'rfidFlag')

declare module '@/platform/events' {
  interface AppEvents {
    rfidSave: [rows: RfidRow[], pageKey?: string]
    /** The document has taken the rows of the scan or RFID page, which may go now. */
    fastSaveEnd: []
  }
}
