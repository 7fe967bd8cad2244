import { call } from '@/api'
import { till } from '../sale/sale'

/** An order as a list shows it. */
export interface OrderRow {
  id: number
  billCode: string
  billDate: string
  saleTypeName: string
  shopName: string
  employeeName: string
  memberName?: string
  memberCode?: string
  qty: number
  payamount: number
  actualPayamount: number
  posTage: number
  remark?: string
  /** The application for a late return: its state, who made it, and when. */
  returnStatusName?: string
  returnCreatedBy?: string
  returnCreatedTime?: string
}

export interface OrderRows {
  items: OrderRow[]
  totalCount: number
  payamount: number
  qty: number
  actualPayamount: number
  posTage: number
}

/** The request for a counter's orders: every field is sent, names too. */
export function searchData() {
  const { ouId, shopId, shopName, counterId, counterName } = till()
  return {
    maxResultCount: 30,
    skipCount: 0,
    billDateStart: '',
    billDateEnd: '',
    ouId: [ouId],
    shopId: [shopId],
    shopName,
    counterIds: [counterId],
    counterName,
    onlineOrOffline: 0,
    cashierId: 0,
    productCode: '',
    productName: '',
    smailBillCodeOrMobileOrMemberCode: '',
    billCode: '',
    smallTicketNo: '',
    memberCard: '',
    remark: '',
    saleTypeId: [] as number[],
    saleTypeName: '',
    employeeIds: [] as number[],
    employeeName: '',
    createrIds: [] as number[],
    createrIdsName: '',
    status: [] as number[],
    statusName: '',
    refundStatus: 0,
    refundStatusName: '',
    billTime: [] as string[],
    billTimeStrat: '',
    billTimeEnd: '',
    isShowdetails: 0,
  }
}

/** One page of the counter's orders. An answer without `items` has found nothing: so a lost order can be sent again. */
export async function AppQueryOnDuty(
  query: object,
  options?: { quiet?: boolean; timeout?: number; signal?: AbortSignal },
): Promise<{ items: OrderRow[] }> {
  const body = { ...searchData(), ...query }
  const found = await call.post<Partial<OrderRows> | null>('retailPort', 'SdPosOrder/AppQueryOnDuty', body, options)
  return { items: found?.items ?? [] }
}

/** An order by its number, whichever counter has made it. */
export async function findOrder(billCode: string) {
  const question = { billCode, counterIds: [], counterName: '' }
  const { items } = await AppQueryOnDuty(question, { quiet: true, timeout: 10_000 })
  return items.find((found) => found.billCode === billCode)
}
