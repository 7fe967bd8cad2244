import type { PlaceFields, Text } from '@/bills'

/** What tells the four kinds apart: applications and receipts, of goods that come in and that go out. */
export interface OtherKind {
  pageKey: 'otherOutOfStockApply' | 'otherOuthousingReceipts' | 'otherApplication' | 'otherWarehousingReceipts'
  side: 'out' | 'in'
  /** Moves the stock. An application only asks for it. */
  isReceipt: boolean
  title: Text
  service: string
  /** The numbers under which the back end's checks know it, and its source. */
  billType: number
  sourceType?: number
  /** Under which the page with the rest of the header knows it. */
  headerType: number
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

export const otherOutReq: OtherKind = {
  pageKey: 'otherOutOfStockApply',
  side: 'out',
  isReceipt: false,
  title: ['OtherOutboundApplication', '其它出库申请单'],
  service: 'InvOtherOutReqManagement',
  billType: 18,
  headerType: 3,
  place: out,
  calls,
  lists: applied,
}
export const otherOut: OtherKind = {
  pageKey: 'otherOuthousingReceipts',
  side: 'out',
  isReceipt: true,
  title: ['otherOuthousingReceipts', '其它出库单'],
  service: 'InvOtherOutManagement',
  billType: 19,
  sourceType: 18,
  headerType: 4,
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
export const otherInReq: OtherKind = {
  pageKey: 'otherApplication',
  side: 'in',
  isReceipt: false,
  title: ['OtherInboundApplication', '其它入库申请单'],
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
  title: ['otherWarehousingReceipts', '其它入库单'],
  service: 'InvOtherInManagement',
  billType: 17,
  sourceType: 16,
  headerType: 6,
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
