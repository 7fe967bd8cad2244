import type { PriceRight, PriceRule, ServicePrefix, Translate } from '@/api'
import type { Fact } from '@/changes'
import type { Scope } from '@/store'
import type { BillButton } from '../review/buttons'
import type { AmountKey, BillLine, CodesKey, GoneCode, LineChanges, QtyKey } from '../lines/line'
import type { Status } from '../review/status'
import type { ParameterSets, useParameters } from './useParameters'

/**
 * The fields that all headers have. Other fields from the back end are kept and sent back; those that a kind reads are
 * declared in its own type.
 */
export interface BillHeader {
  id: number
  billCode?: string
  /** The bill has lines. */
  hasDtl?: boolean
  isAdjust?: boolean
  ouId?: number | ''
  billDate?: string | Date
  manualCode?: string
  remark?: string
  createrId?: number
  createdBy?: string
  createdTime?: string
  modifiedBy?: string
  modifiedTime?: string
}

export interface LinePage {
  items: BillLine[]
  totalCount: number
  /** The pieces of the whole bill. */
  totalQty: number
  /** The amount of all pieces, where the bill has an `amountKey`. */
  totalAmount?: number
  /** The sums of the other quantities that its lines have. */
  totals?: Partial<Record<QtyKey, number>>
}

/**
 * Why a bill can't be saved. If a picked field of the header is missing or wrong, `field` names it, and the text is
 * shown there.
 */
export interface BillFault {
  field?: string
  text: string
}

/** A bill that the user may have saved although the answer was lost. */
export interface RecentBill {
  id: number
  billCode: string
  createdTime: string
  text: string
}

/**
 * The differences between kinds of bills. Everything here is data or a small function; whatever else a kind does, its
 * page wires together from the other composables.
 */
export interface BillKind<H extends BillHeader> {
  /** Identifies the kind in rights, lists and audits: "transferOutOfStock". */
  pageKey: string
  /** The service that stores these bills, if not the one for inventory. */
  service?: ServicePrefix
  /** The pack with its texts, if not that of store affairs. */
  texts?: string
  /** The quantity field of this kind's lines. */
  qtyKey: QtyKey
  /**
   * Whether single pieces can have unique codes. Goods that are marked for it are scanned by these. Otherwise, as on
   * orders, quantities are typed.
   */
  hasCodes: boolean
  /** The field in which lines keep their amount, and that of their saved unique codes, if not the one of transfers. */
  amountKey?: AmountKey
  codesKey?: CodesKey
  /** Requests which unique codes of these goods are on the bill, for kinds whose lines come without codes. */
  codesOnBill?: (header: H, skuIds: number[]) => Promise<Set<string>>
  /** The right to see what the goods cost, if not everybody may. */
  prices?: PriceRule
  /**
   * The chain's settings that matter, with their defaults, and the organisation whose settings count. Without Sys0084
   * everybody may change an open bill.
   */
  parameters: ParameterSets & {
    ouOf: (header: H) => number | ''
    /** The organisation whose settings decide on batches, if it isn't that of `ouOf`. */
    batchesOf?: (header: H) => number | ''
  }
  newHeader: () => H
  statusOf: (header: H) => Status
  /** The user who made the bill. Some users may change only their own bills. */
  creatorOf: (header: H) => unknown
  fetchHeader: (id: number) => Promise<H>
  /** The lines from `skip` on: one page, or up to `take`, of which the service may return fewer. */
  fetchLines: (id: number, skip: number, take?: number) => Promise<LinePage>
  /** The first thing that keeps the bill from being saved. */
  check: (header: H, lines: BillLine[], t: Translate) => BillFault | string | undefined
  /** Facts of the header that the page shows beside those of all bills. */
  alsoShown?: (header: H, t: Translate) => Fact[]
  /**
   * Saves header and changes. Returns the bill or its id, or nothing if the bill already has one. For kinds with
   * `savedWhole`, `lines` are all its lines after the save. For others they are only those that the page has loaded.
   */
  save: (header: H, changes: LineChanges, lines: BillLine[]) => Promise<{ id: number } | number | null>
  /** Only for bills that are saved whole. `merge` combines a line with the same goods when they are added again. */
  savedWhole?: { merge: (line: BillLine, row: BillLine) => BillLine }
  /** Lines are saved by a separate call, which doesn't notice that a colleague has changed the bill first. */
  hasLooseLines?: boolean
  /** The bills like this one since the start of a day. A new bill whose save got no answer is searched for there. */
  recent?: (header: H, since: Date) => Promise<RecentBill[]>
  /** Replaces the usual buttons of a status. */
  buttonsFor?: (status: Status) => BillButton[]
  /** Why the bill was returned, if its header says so. Otherwise the log of its review is loaded. */
  reasonOf?: (header: H) => string | undefined
  /** The name of the user who works on the bill, if that isn't its maker. */
  holderOf?: (header: H) => string | undefined
  /** Nobody has taken the bill on yet: it must be saved before anything else, though nothing was changed. */
  isUnclaimed?: (header: H) => boolean
}

/** A header that the user fills: the bill's own, or a copy on another page. */
export interface HeaderForm<H extends BillHeader = BillHeader> {
  header: H
  readonly isModifiable: boolean
  /** Holds changes that are not saved. */
  isModify: boolean
}

/** A bill as its page sees it. Made by `useBill`. */
export interface Bill<H extends BillHeader = BillHeader> extends HeaderForm<H> {
  kind: BillKind<H>
  /** 0 until it is saved. */
  id: number
  /** Identifies a new bill, which has no id yet. */
  draft: string
  /** The lines loaded so far; deleted ones stay, marked, until they are saved. Use `loadAll` to get all of them. */
  lines: BillLine[]
  totalCount: number
  totalQty: number
  /** `totalQty` as it was loaded, without what has been changed since. */
  savedQty: number
  /** The amount of all pieces as it was loaded. */
  savedAmount: number
  /** The amount of all pieces, with what has been changed since the bill was loaded. */
  readonly totalAmount: number
  totals: NonNullable<LinePage['totals']>
  /** The lines hold changes that are not saved. */
  isDtlModify: boolean
  /** Unique codes that were taken off lines one by one. */
  delUniqueIdData: GoneCode[]
  /** Incremented with every load, which invalidates whatever refers to the previous lines. */
  version: number
  /**
   * Set when something that the bill needs couldn't be loaded, to the error if known. The bill stays closed until the
   * user retries.
   */
  failed: unknown
  /** The fault that has kept the bill from being saved, until it is put right. */
  fault?: BillFault
  /** The new bill shows what was typed before a reload, and the page says so. */
  isTakenUp: boolean

  /** The header without the user's changes, also where these have outlived a reload. */
  loadedHeader: () => H
  /** Whether the bill is new or loaded: a saved bill must not look empty while it is loading. */
  readonly isThere: boolean
  readonly status: Status
  /** Must be saved before anything else: header or lines are changed, or nobody has taken the bill on yet. */
  readonly isModified: boolean
  /** The buttons for what the user may do now. Changes are saved before anything else; a new bill may always be saved. */
  readonly buttons: BillButton[]
  readonly parameters: ReturnType<typeof useParameters>
  /** The colleague who alone may change the bill. */
  readonly heldBy: string | undefined
  readonly scope: Scope
  t: Translate
  can: (action: string) => boolean
  /** Whether the user may see such a price, and what is shown: the price or its mask. */
  sees: (right: PriceRight) => boolean
  priceOrMask: <T>(right: PriceRight, price: T) => T | string

  /**
   * Loads the header and the first lines in parallel, both or neither. Like every step it returns whether to go on, and
   * shows the user why not.
   */
  loadData: () => Promise<boolean>
  /**
   * Reloads the bill after its user has changed it without `saveData`, for example on another page. These changes count
   * as read by the user. Without `changes`, only added goods do; "all" stands for a change that affects the whole bill.
   */
  loadOwn: (changes?: LineChanges | 'all', isHeaders?: boolean) => Promise<boolean>
  /** Waits until the bill isn't being saved or loaded: a field that is set earlier is lost as the new header comes. */
  atRest: () => Promise<void>
  /** Whether a new bill starts with its defaults. Unsaved work from another window is offered to the user first. */
  isFresh: () => Promise<boolean>
  /** Closes the bill's page, after asking about unsaved changes. */
  leave: () => Promise<unknown>
  /** Whether the bill can take goods. If loading it failed while an entry page was open above it, it is reloaded. */
  isReady: () => Promise<boolean>
  /** Loads the next lines; throws if that fails. */
  loadDtlData: () => Promise<void>
  /** All lines. Shows a mask while missing ones are loaded, and throws if that fails. */
  loadAll: () => Promise<BillLine[]>
  /** All lines of a product, including those that aren't loaded yet. */
  linesOf: (product: Pick<BillLine, 'productCode'>) => Promise<BillLine[]>
  /** The search text, or ''. Lines, their number and, for purchases, their sums cover only the goods found. */
  readonly searched: string
  /** Shows only the goods that contain this text, or all if it is empty. The user is told to save changes first. */
  search: (text: string) => Promise<boolean>
  /** The parameters of the organisation that the bill belongs to now. */
  getSystemParams: () => Promise<boolean>
  /**
   * Whether the user may take a step that others rely on, such as sending the bill. Changes that the user hasn't read
   * are shown first.
   */
  accepts: (step: string) => Promise<boolean>
  /** The number of pieces that the scan page keeps on this device and that aren't on the bill. */
  scansLeft: () => number
  /** Saves the header with these changes, and reloads the bill. */
  saveData: (changes?: LineChanges) => Promise<boolean>
}
