import type { ScanQuestion, ScanVerdict } from '@/bills/questions'

/*
 * The interfaces between the modules of the order page. The page creates them in the order of this file, and passes to
 * each one those before it. A step returns whether to continue; if not, it has told the user why.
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
  /** Reads zones and totals again. Never throws: failures are reported to the page. */
  loadZoneData: () => Promise<void>
}

export interface GoodsCheck {
  /** The order takes only goods that meet its conditions. */
  readonly kc0059Control: boolean
  /** Loads the list of goods that meet the conditions, before the scan page opens. */
  getFilterJsonDtl: () => Promise<boolean>
  /**
   * Whether these goods may be counted. Without a network and a stored list of goods they may, because `maySubmit`
   * checks them again.
   */
  scanValidater: (question: ScanQuestion) => Promise<ScanVerdict | undefined>
  /** Whether all lines of these zones ('' for those outside) meet the conditions. If not, a sheet shows the others. */
  maySubmit: (zones: string[]) => Promise<boolean>
}

export interface Sending {
  /** Whether a submission with this zone was cut off, and has still to be finished. */
  isLeft: (zone: string) => boolean
}
