import type { BillHeader } from '@/bills/bill'
import type { Status } from '@/bills/review'
import { kept, useScope } from '@/store'
import type { ClassCode } from './finance'
import { noDate, type MenuUrl } from './kinds'
import { noConsignee, type Consignee } from './shops'

/** The header of a request in the format of its service. */
export interface RequestHeader extends BillHeader {
  groupId?: number
  ouId: number
  ouName: string
  shopId: number | ''
  shopName: string
  shopCode?: string
  customerId: number | ''
  customerName: string
  customerCode?: string
  financeClassId: number
  financeClassName: string
  /** 1 standard, 2 made to order; only materials. */
  materialType: number
  billStatusName: string
  /** The remark, as the service spells it. */
  reamrk: string
  status: Status
  /** The state of a review of its designs, and what the last reviewer said. */
  checkStatus?: number
  checkOpinion?: string
  checker?: string
  checkTime?: string
  reqConsignee: Consignee
  receiptDate: string
  openingDate: string
  systemParams?: ClassCode[] | null
  totalCount?: number
}

/** The fields of a new request that only the service reads. */
const unread = { doCode: '', reqQty: 0, payamount: 0, billTypeId: 1, propMatReqId: 0 }

export function newHeader(menuUrl: MenuUrl): RequestHeader {
  const { ouId, ouName } = useScope()
  return {
    ...unread,
    ouId,
    ouName,
    shopId: '',
    shopName: '',
    customerId: '',
    customerName: '',
    financeClassId: 0,
    financeClassName: '',
    id: 0,
    groupId: kept.USER_INFO.get()?.groupId ?? 0,
    manualCode: '',
    billCode: '',
    billStatusName: '',
    materialType: menuUrl === 'materialReq' ? 1 : 0,
    reamrk: '',
    checkStatus: 0,
    checkOpinion: '',
    checker: '',
    checkTime: noDate,
    status: 0,
    totalCount: 0,
    reqConsignee: noConsignee(),
    createdTime: '',
    systemParams: [],
    receiptDate: noDate,
    openingDate: noDate,
  }
}
