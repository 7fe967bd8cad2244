import type { PlaceFields } from '@/bills'
import { billName } from '@/platform'

/** What tells the four kinds apart: applications and receipts, of goods that come in and that go out. */
export interface OtherKind {
  pageKey: 'otherOutOfStockApply' | 'otherOuthousingReceipts' | 'otherApplication' | 'otherWarehousingReceipts'
  side: 'out' | 'in'
  /** Moves the stock. An application only asks for it. */
  isReceipt: boolean
  service: string
  /** The numbers under which the back end's checks know it, and its source. */
  billType: number
  sourceType?: number
  /** Under which the page with the rest of the header knows it. */
  headerType: number
  /** The dictionary of its bill types, if it has any. */
  billTypes?: string
  place: PlaceFields
  /** Where the inbound receipt's calls are named differently. */
  calls: { list: string; header: string; lines: string; send: string; antiSend: string; audit: string }
  lists: { add: string; upd: string; del: string; addCodes?: string; delCodes?: string }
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
const applied = { add: 'reqDtlCreateDtoList', upd: 'reqDtlUpdateDtoList', del: 'reqDtlDeleteDtoList' }

const otherOutReq: OtherKind = {
  pageKey: 'otherOutOfStockApply',
  side: 'out',
  isReceipt: false,
  service: 'InvOtherOutReqManagement',
  billType: 18,
  headerType: 3,
  billTypes: 'INV_OtherOutReqBillType',
  place: out,
  calls,
  lists: applied,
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
  calls,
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
  calls,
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
  calls: {
    list: 'QueryOtherInDataPage',
    header: 'GetResult',
    lines: 'GetDtlResult',
    send: 'SendBatch',
    antiSend: 'AntiSendBatch',
    audit: 'AuditBatch',
  },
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

/** What its bills are called. */
export const nameOf = ({ pageKey }: OtherKind) => billName(`pages/inv/${pageKey}/${pageKey}List`)
