import type { ServicePrefix } from '@/api'
import type { Pieces } from '../bill/saving/onBill'
import type { BillLine, LineChanges, SkuFields } from '../lines/line'

/*
 * What a bill and the pages that serve it hand to each other. A request is written before the page opens
 * (`openWith`), an answer is taken once (`take`). With `emitKey` the answer comes as an event while the entry
 * page stays open, and closes on "…SaveEnd"; without it, it lies in storage when the bill is seen again.
 */

/** The prices of a line: before and after its discount, and all its pieces together. */
export type PriceName = 'price' | 'discount' | 'settlementPrice' | 'settlementAmount'

/** For goods whose prices the bill's service calculates. It returns a product's grid and the effects of each change. */
export interface PricedGrid {
  service: ServicePrefix
  grid: string
  /** Identifies the bill to that service. */
  query: Record<string, unknown>
  preview: string
  billId: number
  /** Which prices may be typed, and which of them the user may see. */
  typed: PriceName[]
  seen: PriceName[]
  /** The text in place of an amount that is hidden. */
  mask: string
  /** The largest quantity that may be typed for one SKU. */
  most: number
  /** A discount may be above 1. */
  takesMarkup: boolean
  /** Goods with codes of their own are scanned, not typed. */
  hasCodes: boolean
}

/** For the add-detail page `pages/inv/addDtl/addDtl`. */
export interface AddGoodsQuestion {
  /** The product whose sizes are open. The bill leaves it empty, and the page sets it. */
  productId: number | ''
  /** The bill's pieces before this visit. */
  totalQty: number
  emitKey?: 'specSave'
  pageKey?: string
  /** The bill's `cachedDataKey`, under which entries are kept. `useEntries` fills it in. */
  cachedDataKey?: string
  isPassBatchAndUniqueVerify?: boolean
  /** Stocktaking keeps its quantities on the device, under the bill code. */
  isLocalDatabase?: boolean
  billCode?: string
  locationCode?: string
  /** A count may be limited to a brand or a category. */
  limits?: { brandId: number | ''; categoryId: number | '' }
  /** The status of the goods: null stands for all, undefined for active ones. */
  status?: number | null
  /** The user counts without knowing what should be there. */
  hidesStock?: boolean
  /** The number of decimals that quantities may have. */
  decimals?: number
  /** Further conditions for the products. */
  asked?: Record<string, unknown>
  /** Opens with this product. */
  product?: { id: number; productCode: string; productName: string }
  priced?: PricedGrid
  httpParams: {
    id: number
    outOuId: number | ''
    outStockId: number | ''
    inOuId: number | ''
    inStockId: number | ''
    productCode: string
    billType: number
    /** The goods must belong to every organisation named. */
    matchAllOuIds?: boolean
    isCheckIsCombine?: boolean
    isCheckIsServiceCategory?: boolean
    brandId?: number
    filerJson?: string
    pointTime?: string
    ids?: number[]
  }
}

/** One SKU from the add-detail page. If it changes or deletes a line, it names the line and its former quantity. */
export interface AddedGoods extends SkuFields {
  id?: number
  qty: number
  originQty?: number
  discount?: number | string
  brandId?: number
  categoryId?: number
  spec1?: string
  spec2?: string
  spec3?: string
  invQty?: number
}

/** A line that a bill has already, with its quantity under the name that all bills share. */
export type SpecLine = BillLine & { qty: number }

export interface AddGoodsAnswer {
  add: AddedGoods[]
  modify: AddedGoods[]
  delete: AddedGoods[]
}

/** How a kind of bill wants batches chosen and made. */
export interface BatchSetting {
  billType: number
  billId: number
  stockId: number | ''
  /** The organisation that gets a new batch. */
  ouId: number | ''
  ouName?: string
  /** The organisation whose batches are listed, if it isn't `ouId`. */
  listedOuId?: number | ''
  stockName?: string
  /** A batch that doesn't exist yet may be made from here. */
  isAdd?: boolean
  /** The bill is captured without a network. */
  offline?: boolean
  /** Identifies its lines on the device. */
  billCode?: string
  /** The user counts without knowing what should be there. */
  hidesStock?: boolean
  /** The chosen batches are all that the bill keeps of the goods: pieces without a batch are part of the choice, too. */
  replacesAll?: boolean
  /** The number of decimals that quantities may have. */
  decimals?: number
}

/** For the scan page. What is left out takes the page's own default. */
export interface ScanPageQuestion {
  title?: string
  /** The lines' quantity field; "qty" without it. */
  qtyKey?: string
  disabled?: boolean
  disabledPlaceholder?: string
  qtyDisabled?: boolean
  /** The largest number that may be typed. Scans go past it. */
  qtyMax?: number
  /** The number of decimals that typed quantities may have. */
  decimals?: number
  /** false: every scan makes a line of its own. */
  accumulation?: boolean
  hasUnique?: boolean
  uniqueByMode?: boolean
  isLocalDatabase?: boolean
  billCode?: string
  locationCode?: string
  isZoning?: boolean
  /** Goods of every status may be scanned. */
  ignoreStatus?: boolean
  outOuId?: number | ''
  inOuId?: number | ''
  stockId?: number | ''
  supplierId?: number | ''
  inventoryStatus?: number[]
  saleModeIds?: number[]
  batchConfig?: BatchSetting
  emitKey?: 'fastSave' | 'updateSelectScan' | ''
  pageKey?: string
  /** `isScanValite`: the bill must accept each quantity. `showDtlQtyIsShow`: it can say what it has saved already. */
  isScanValite?: boolean
  showDtlQtyIsShow?: boolean
  /** Unsaved scans are offered on the next visit, too, until the bill is saved. */
  isCachingData?: boolean
  /** The bill's `cachedDataKey`, under which entries are kept. `useEntries` fills it in. */
  cachedDataKey?: string
  isCombinedProduct?: boolean
  isServiceProduct?: boolean
  brandCheckId?: number | ''
  brandId?: number
  categoryId?: number
  isRecordableQty?: boolean
  mainId?: number
  sourceBillNo?: string
  invReqUrl?: string
  ids?: number[]
  notInIdsMessage?: string
}

/** One line of the scan page. Its quantity stands under the request's `qtyKey`. */
export interface ScanRow extends SkuFields {
  qty: number
  /** In the order in which they were scanned. */
  productUniqueCode?: string[]
  locationCode?: string
  /** The pieces of this SKU that the bill has saved, and how many it may still take. */
  dtlQty?: number
  recordableQty?: number
  [field: string]: unknown
}

export interface ScanQuestion {
  skuId: number
  skuCode: string
  barcode?: string
  /** The number of scanned pieces of the SKU, including this piece. */
  newQty: number
  /** The piece's unique code, if it was scanned by this code. */
  productUniqueCode?: string
  /** The batch that its label names. */
  batchNo?: string
}

/** The bill's answer to a quantity. No record means yes. */
export interface ScanVerdict {
  isSuccess?: boolean
  failedMsg?: string
  recordableQty?: number
}

/** For the pages that choose and make batches of one SKU. */
export interface SelectBatch extends Partial<BatchSetting> {
  /** The bill's `cachedDataKey`, under which entries are kept. */
  cachedDataKey: string
  skuId: number
  skuCode: string
  skuName: string
  productName: string
  validityMgt?: boolean
  validDays?: number
  batchNo: string
  productionDate: string
  expirationTime: string
  status: number | string
  canQtyZero: boolean
  /** The line or scan row that the choice is for; it comes back unchanged. */
  modifyItem: BillLine | ScanRow
  modifyIndex?: number
  /** The pieces that are recorded already, by batch number. */
  batchNoMap?: Record<string, number>
  /** Lines of the SKU from other orders, each mapped to the present order's line in the same batch, or to 0. */
  ownLines?: Record<number, number>
  /** Only the pieces in `batchNoMap` count as recorded, not those that the back end knows of the bill. */
  checkCurrentOnly?: boolean
  /** The quantity of the line by now. */
  nowQty?: number
  /** All pieces of the SKU, to be spread over the batches. */
  lineQty?: number
  locationCode?: string
  isZoning?: boolean
  initialQtyZero?: boolean
}

/** A batch of a SKU in a bill, and how much of it. */
export interface BatchQuantity {
  /** The line that already holds the SKU in this batch, or 0. */
  billId: number
  skuId: number
  batchNo: string
  productionDate: string
  expirationDate: string
  nowQty: number
  nowQtyClone?: number
  /** The batch's stock, under both of its names. */
  invQty?: number
  qty?: number
  retailPrice?: number
  outQty?: number
}

export interface BatchAnswer {
  data: BatchQuantity[]
  modifyItem?: BillLine | ScanRow
  modifyIndex?: number
}

export interface TipsColumn {
  label: string
  language?: string
  prop: string
  isNumber?: boolean
}

/** For the page that shows what keeps a bill from being saved. What is left out takes the page's own default. */
export interface TipsQuestion {
  title?: string
  tips?: string
  data: object[]
  cols?: TipsColumn[]
  hasConfirm?: boolean
  btnTxt?: string
  /** The text of a button that only closes the page. */
  leave?: string
  hasAutoAdjust?: boolean
  /** Before the user may go on, the page that wrote this request must allow it (`stockStorageValidate`). */
  hasValidate?: boolean
  /** How many pages back the user's choice leads. */
  delta?: number
}

export interface TipsAnswer {
  operateType: 'autoAdjust' | 'continue'
  /** With "autoAdjust", the rows as the check gave them. */
  data?: Record<string, unknown>[]
}

export interface UnsavedScans {
  at: number
  rows: ScanRow[]
}

/** A later version of unsaved scans: a number is the place of a row that has not changed. */
export interface ScanChanges {
  /** The `at` of the list that these changes are based on. */
  since: number
  rows: (number | ScanRow)[]
}

/** A save that was sent, but whose outcome is unknown. */
export interface UnansweredSave<H = object> {
  header: H
  changes: LineChanges
  /** The pieces that the bill had of the saved goods before the save, by SKU, as far as they were known. */
  had: Pieces
  /** The `draft` of a new bill. Earlier versions kept none. */
  draft?: string
  /** The rows of the scan page, if these were sent, and the bill's `cachedDataKey` at that time. */
  scans?: ScanRow[]
  scannedFor?: string
}

/** The fields that tell an open bill from others. */
export interface OpenBill {
  id: number
  kind: { pageKey: string }
}

declare module '@/platform/events' {
  interface AppEvents {
    /** The back end has changed this bill: other pages of this window may show it, too. */
    billChanged: [bill: OpenBill]
    specSave: [answer: AddGoodsAnswer, pageKey?: string]
    /** Which lines does the bill have of this product? Answers `undefined` if the bill takes all goods as new ones. */
    getProductLines: [productCode: string, answer: (lines?: Promise<SpecLine[]>) => void]
    /** The bill has taken the goods, and the add-detail page may go. The scan and RFID pages hear `fastSaveEnd`. */
    specSaveEnd: []
    fastSave: [rows: ScanRow[], pageKey?: string]
    /** Scanned rows for a purchase list on a tablet, which hands them to the bill beside it. */
    updateSelectScan: [rows: ScanRow[], pageKey?: string]
    /** The bill has these scans after all, which were sent before a reload: its scan page, by `cachedDataKey`, must not offer them again. */
    scansSaved: [key: string, rows: ScanRow[]]
    /** The bill hasn't taken the last goods: it has these unique codes already, or its first save was only just found. The other goods are handed over once more. */
    withoutCodes: [codes: string[]]
    /** Asks whether the bill accepts this quantity. The scan page goes on only when it has an answer. */
    scanValidate: [question: ScanQuestion, answer: (verdict?: ScanVerdict) => void]
    /** Requests what the bill has saved of this row's SKU. No answer if it has none. */
    getDtlQty: [row: ScanRow, answer: (qty: number) => void]
    /** The user wants to go on despite the warnings: calling `goOn` allows it. */
    stockStorageValidate: [goOn: () => void]
    selectBatchResult: [answer: BatchAnswer]
    batchAddSuccess: [batch: { batchNo: string; expirationTime: string; productionDate: string }]
  }
}
