import type { ScanQuestion, ScanVerdict } from '@/bills/questions'

/*
 * What the modules of the order page know of each other. The page makes them in the order in which they stand here,
 * and hands each one those before it. A step answers whether to go on, and has said why if not.
 */

/** A zone with what was counted in it. Its lines stay in the database. */
export interface ZoneRow {
  /** The zone's name. */
  locationCode: string
  /** Takes part in the next submission or thaw. */
  selected: boolean
  frozen: boolean
  lines: number
  skus: number
  qty: number
}

export interface Zones {
  /** Newest first. */
  readonly rows: ZoneRow[]
  /** Whether the zones have been read. Before that, `rows` is empty. */
  readonly isRead: boolean
  /** The pieces of all zones. */
  readonly totalQty: number
  /** Reads zones and totals anew. Never fails: the page hears of it. */
  loadZoneData: () => Promise<void>
}

export interface GoodsCheck {
  /** The order takes only goods that meet its conditions. */
  readonly kc0059Control: boolean
  /** Learns which goods fit, before the scan page opens. */
  getFilterJsonDtl: () => Promise<boolean>
  /** May this code be counted? Whatever keeps it from being asked is a refusal with its own words. */
  scanValidater: (question: ScanQuestion) => Promise<ScanVerdict | undefined>
  /** Whether all lines of these zones fit ('' for those outside zones). If not, the sheet with the others is open. */
  maySubmit: (zones: string[]) => Promise<boolean>
}

export interface Sending {
  /** Whether a submission with this zone was cut off, and has still to be finished. */
  isLeft: (zone: string) => boolean
}
