import type { Text } from '@/api'
import type { PlaceFields } from '@/bills/header'
import type { BillLine, UniqueEntry } from '@/bills/lines'
import { billName } from '@/platform'

/** The differences between the four kinds: applications and receipts, of goods that come in and that go out. */
export interface OtherKind {
  pageKey: 'otherOutOfStockApply' | 'otherOuthousingReceipts' | 'otherApplication' | 'otherWarehousingReceipts'
  side: 'out' | 'in'
  /** Whether it moves the stock. An application only requests that. */
  isReceipt: boolean
  service: string
  /** The back end's numbers for this kind of bill and for its source bills. */
  billType: number
  sourceType?: number
  /** The number of this kind on the page with the rest of the header. */
  headerType: number
  /** The dictionary of its bill types, if it has any. */
  billTypes?: string
  /** New bills begin with the first bill type, whose name has to be loaded. */
  beginsWithType?: boolean
  place: PlaceFields
  /** The message where the warehouse is missing. */
  noStock?: Text
  /** The names of the calls, which differ for the inbound receipt. `print` returns all lines; without it they are loaded as usual. */
  calls: {
    list: string
    header: string
    lines: string
    send: string
    antiSend: string
    audit: string
    print?: string
  }
  /** The method that requests lines, and the query for those of a barcode. */
  linesBy: { method: 'get' | 'post'; code: (code: string) => object }
  lists: { add: string; upd: string; del: string; addCodes?: string; delCodes?: string }
  /** The field with the warehouse in the list's query, if it isn't that of the bill. */
  listedStock?: string
  /** A second name for the amount of a line. */
  amountToo?: string
  /** Further fields of a new line. */
  newLine?: (billId: number) => Partial<BillLine>
  /** Converts a new code for the service, if it can't be sent as it is. */
  newCode?: (entry: UniqueEntry) => object
  /** The review shows who has done what. */
  showsLog?: boolean
  /** A bill is deleted by its number and its organisation. */
  deletesByOu?: boolean
}

const out: PlaceFields = { ou: 'outOuId', ouName: 'outOuName', stock: 'outStockId', stockName: 'outStockName' }
const into: PlaceFields = { ou: 'inOuId', ouName: 'inOuName', stock: 'inStockId', stockName: 'inStockName' }
const calls = {
  list: 'QueryDataPage',
  header: 'Get',
  lines: 'Paging',
  send: 'Send',
  antiSend: 'AntiSend',
  audit: 'Audit',
}
const posted: OtherKind['linesBy'] = { method: 'post', code: (skuOrBarcode) => ({ skuOrBarcode }) }
const applied = { add: 'reqDtlCreateDtoList', upd: 'reqDtlUpdateDtoList', del: 'reqDtlDeleteDtoList' }

const otherOutReq: OtherKind = {
  pageKey: 'otherOutOfStockApply',
  side: 'out',
  isReceipt: false,
  service: 'InvOtherOutReqManagement',
  billType: 18,
  headerType: 3,
  billTypes: 'INV_OtherOutReqBillType',
  beginsWithType: true,
  place: out,
  calls,
  linesBy: posted,
  lists: applied,
  amountToo: 'retailAmount',
  deletesByOu: true,
}
export const otherOut: OtherKind = {
  pageKey: 'otherOuthousingReceipts',
  side: 'out',
  isReceipt: true,
  service: 'InvOtherOutManagement',
  billType: 19,
  sourceType: 18,
  headerType: 4,
  billTypes: 'INV_OtherOutBillType',
  place: out,
  noStock: ['Warehouse_cant_be_empty', '请选择仓库名称'],
  calls: { ...calls, print: 'GetForPrint' },
  linesBy: posted,
  showsLog: true,
  lists: {
    add: 'dtlCreateDtoList',
    upd: 'dtlUpdateDtoList',
    del: 'dtlDeleteDtoList',
    addCodes: 'uniqueCreateList',
    delCodes: 'uniqueDeleteDtoList',
  },
}
const otherInReq: OtherKind = {
  pageKey: 'otherApplication',
  side: 'in',
  isReceipt: false,
  service: 'InvOtherInReqManagement',
  billType: 16,
  headerType: 5,
  place: into,
  calls: { ...calls, print: 'GetForPrint' },
  linesBy: posted,
  lists: applied,
}
export const otherIn: OtherKind = {
  pageKey: 'otherWarehousingReceipts',
  side: 'in',
  isReceipt: true,
  service: 'InvOtherInManagement',
  billType: 17,
  sourceType: 16,
  headerType: 6,
  billTypes: 'INV_OtherInBillType',
  place: { ...into, ouName: 'inOuIdName' },
  noStock: ['Warehouse_cant_be_empty', '请先选择仓库!'],
  calls: {
    list: 'QueryOtherInDataPage',
    header: 'GetResult',
    lines: 'GetDtlResult',
    send: 'SendBatch',
    antiSend: 'AntiSendBatch',
    audit: 'AuditBatch',
    print: 'GetOtherInForPrint',
  },
  linesBy: { method: 'get', code: (productOrSku) => ({ productOrSku, type: 3 }) },
  listedStock: 'StockIds',
  newLine: (otherInId) => ({ otherInId, reqQty: 0 }),
  newCode: ({ moveInoutId, skuId, productUniqueCode }) => ({ otherInId: moveInoutId, skuId, productUniqueCode }),
  lists: {
    add: 'invOtherInDtls',
    upd: 'invOtherInDtlUpdate',
    del: 'invOtherInDtlDelete',
    addCodes: 'invOtherInUniques',
    delCodes: 'uniqueDeleteDtoList',
  },
}

export const kinds = {
  otherOutOfStockApply: otherOutReq,
  otherOuthousingReceipts: otherOut,
  otherApplication: otherInReq,
  otherWarehousingReceipts: otherIn,
}

/** The page of a bill, without its number. */
export const pageOf = ({ pageKey }: OtherKind) => `pages/inv/${pageKey}/${pageKey}Detail`

/** The name of the bills of this kind. */
export const nameOf = ({ pageKey }: OtherKind) => billName(`pages/inv/${pageKey}/${pageKey}List`)
