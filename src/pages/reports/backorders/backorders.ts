import type { ListKind } from '@/lists'
import { askReport, assumed } from '@/reports/question'
import { ownPlace, placeFilters, type PlaceQuery } from '@/reports/whose'

interface Query extends PlaceQuery {
  routeName: string
  searchKey: string
  startTime: Date | ''
  endTime: Date | ''
}
export interface Backorder {
  id: number
  billCode: string
  billDate: string
  shopName: string
  memberName?: string
  payamount: number
  qty: number
}

/** The goods that shops have sold without having them. */
export const backorders: ListKind<Query, Backorder> = {
  texts: 'ReportQuery',
  ask: (body, { signal }) =>
    askReport('retailPort', assumed.backorders, body, { signal, lock: { shop: 'shopIds', customer: 'customerId' } }),
  query: () => ({ routeName: 'outstockSales', ...ownPlace(), searchKey: '', startTime: '', endTime: '' }),
  period: {
    offers: ['last7days', 'thisMonth', 'lastMonth'],
    first: 'last7days',
    custom: true,
    fields: ([startTime, endTime]) => ({ startTime, endTime }),
  },
  search: [{ field: 'searchKey', text: ['billOrMember', '单号、会员姓名或手机号'] }],
  filters: placeFilters<Query>({ routeName: 'outstockSales' }),
  detail: (id) => `/pages/Report/outstockSales/detail?id=${id}`,
  opensFirst: false,
  empty: ['noBackorders', '这段时间没有缺货销售'],
}
