import type { PriceRight, PriceRule, ServicePrefix, Translate } from '@/api'
import type { Fact } from '@/changes'
import type { Scope } from '@/store'
import type { BillButton } from '../review/buttons'
import type { AmountKey, BillLine, CodesKey, GoneCode, LineChanges, QtyKey } from '../lines/line'
import type { Status } from '../review/status'
import type { ParameterSets, useParameters } from './useParameters'

/** What headers have in common. The back end's other fields travel with them; what a kind reads stands in its own type. */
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

/** Why a bill can't be saved. It stands at the picked field of its head that is missing or wrong, where it names one. */
export interface BillFault {
  field?: string
  text: string
}

/** A bill that the user may have saved without hearing of it. */
export interface RecentBill {
  id: number
  billCode: string
  createdTime: string
  text: string
}

/**
 * What tells one kind of bill from another. Everything here is data or a small function; what a kind does beyond it,
 * its page wires together from the other composables.
 */
export interface BillKind<H extends BillHeader> {
  /** Names the rights, the lists and the audit: "transferOutOfStock". */
  pageKey: string
  /** The service that stores these bills, if not the one for inventory. */
  service?: ServicePrefix
  /** The pack with its texts, if not that of store affairs. */
  texts?: string
  /** The bill's own quantity in its lines. */
  qtyKey: QtyKey
  /**
   * Pieces have codes of their own, where their goods are marked for it: these are scanned. Else, as on orders, quantities
   * are typed.
   */
  hasCodes: boolean
  /** The fields in which lines keep their amount, and their saved unique codes if not where transfers do. */
  amountKey?: AmountKey
  codesKey?: CodesKey
  /** Asks which unique codes of these goods the bill has, where its lines come without them. */
  codesOnBill?: (header: H, skuIds: number[]) => Promise<Set<string>>
  /** The right to see what the goods cost, if not everybody may. */
  prices?: PriceRule
  /** The chain's settings that matter, with their defaults, and whose they are. Without Sys0084 everybody may change an open bill. */
  parameters: ParameterSets & {
    ouOf: (header: H) => number | ''
    /** The organisation that decides on batches, where it's another one. */
    batchesOf?: (header: H) => number | ''
  }
  newHeader: () => H
  statusOf: (header: H) => Status
  /** The user who made the bill, for those who may change only their own. */
  creatorOf: (header: H) => unknown
  fetchHeader: (id: number) => Promise<H>
  /** The next lines from this one on: as many as a page has, or as its service gives of so many (`take`). */
  fetchLines: (id: number, skip: number, take?: number) => Promise<LinePage>
  /** The first thing that keeps the bill from being saved. */
  check: (header: H, lines: BillLine[], t: Translate) => BillFault | string | undefined
  /** Facts of the header that the page shows beside those of all bills. */
  alsoShown?: (header: H, t: Translate) => Fact[]
  /** Saves header and changes. Answers with the bill or its id, or nothing where it has one already. `lines` are all that it has then. */
  save: (header: H, changes: LineChanges, lines: BillLine[]) => Promise<{ id: number } | number | null>
  /** Only for bills that are saved whole. `merge` joins goods that the bill has already with those that come in once more. */
  whole?: { merge: (line: BillLine, row: BillLine) => BillLine }
  /** Lines are saved by a call of their own, which doesn't notice that a colleague was faster. */
  hasLooseLines?: boolean
  /** The bills like this one since the beginning of a day. A new bill whose saving went unanswered then is looked for among them. */
  recent?: (header: H, since: Date) => Promise<RecentBill[]>
  /** Where the usual buttons of a status don't hold. */
  buttonsFor?: (status: Status) => BillButton[]
  /** Why it came back, where its own head says so. Else the log of its review is asked. */
  reasonOf?: (header: H) => string | undefined
  /** The name of the person it is left to, if that isn't its maker. */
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
  /** Tells new bills apart, which have no number yet. */
  draft: string
  /** As many as have been loaded; deleted ones stay, marked, until they are saved. Whoever needs all of them asks `loadAll`. */
  lines: BillLine[]
  totalCount: number
  totalQty: number
  /** `totalQty` as it was loaded, without what has been changed since. */
  savedQty: number
  /** The amount of all pieces, with what has been changed since the bill was loaded. */
  readonly totalAmount: number
  totals: NonNullable<LinePage['totals']>
  /** The lines hold changes that are not saved. */
  isDtlModify: boolean
  /** Unique codes that were taken off lines one by one. */
  delUniqueIdData: GoneCode[]
  /** Grows with every load: what belongs to the lines as they were ends with it. */
  version: number
  /** Something that the bill needs could not be loaded: it stays closed until the user asks again. What went wrong, if known. */
  failed: unknown
  /** The fault that has kept the bill from being saved, until it is put right. */
  fault?: BillFault
  /** The new bill shows what was typed before a reload, and the page says so. */
  isTakenUp: boolean

  /** The header without the user's changes, also where these have outlived a reload. */
  loadedHeader: () => H
  /** New, or loaded: a saved bill is no empty one while it is on its way. */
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
  /** Whether the user may see such a price, and what stands there: itself or its mask. */
  sees: (right: PriceRight) => boolean
  shown: <T>(right: PriceRight, price: T) => T | string

  /** Header and first lines side by side, both or nothing. Like every step it answers whether to go on, and shows the user why not. */
  loadData: () => Promise<boolean>
  /**
   * Loads it after its user has changed it past `saveData`, such as on a page of its own: that is read. Without
   * `changes` it is the goods that are new; "all" is whatever there is, after a change that reaches all of it.
   */
  loadOwn: (changes?: LineChanges | 'all', isHeaders?: boolean) => Promise<boolean>
  /** Waits until the bill isn't being saved or loaded: a field that is set earlier is lost as the new header comes. */
  atRest: () => Promise<void>
  /** Whether a new bill begins as usual. What its user has left in another window is offered first. */
  isFresh: () => Promise<boolean>
  /** Closes its page, after asking about changes. */
  leave: () => Promise<unknown>
  /** Whether the bill can take goods. One that couldn't be loaded below its entry page is asked for again. */
  isReady: () => Promise<boolean>
  /** The next lines; throws when they can't be had. */
  loadDtlData: () => Promise<void>
  /** All lines, behind a mask where some have still to be loaded. Throws when they can't be had. */
  loadAll: () => Promise<BillLine[]>
  /** All lines of a product, also those that have not come into sight. */
  linesOf: (product: Pick<BillLine, 'productCode'>) => Promise<BillLine[]>
  /** Lines, their number and, of purchases, their sums are those of the goods that were searched for. Empty for the whole bill. */
  readonly searched: string
  /** Shows only the goods that hold this text, or all again. Changes must be saved first: the user hears of it. */
  search: (text: string) => Promise<boolean>
  /** The parameters of the organisation that the bill belongs to now. */
  getSystemParams: () => Promise<boolean>
  /** Whether a step that others rely on may be taken with the bill as it is now: what its user hasn't read is shown first. */
  accepts: (step: string) => Promise<boolean>
  /** The pieces that its scan page keeps on this device, and that aren't on the bill. */
  scansLeft: () => number
  /** Sends the header with these changes, and loads the bill as it is then. */
  saveData: (changes?: LineChanges) => Promise<boolean>
}
