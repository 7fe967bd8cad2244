import type { BillListKind, ListedBill } from '@/bills/list'
import type { PageOfRows } from '@/components'
import { withoutNameFields, named, people, purchaseFilter, restrict, type Query } from '@/purchasing'

export interface AskedOrder extends ListedBill {
  purchaseOuId: number
  billCode: string
  status: number
  statusName?: string
  modifiedTime: string
  checkTime: string
  supplierName: string
  deliveryDate: string
  createdBy: string
  /** The number of days until the delivery. */
  deliveryDay: number
  qty: number
  orgTaxSettlementAmount: number
  currencyName?: string
  exrateValue?: number
}

export interface OrderSums {
  qty: number
  orgTaxSettlementAmount: number
}

const key = 'purchaseOrderInquiryApp'

/** All orders of a period, only to look up. */
interface Reply {
  pagedResultDtoList: PageOfRows<AskedOrder>
  totalDto: OrderSums
}

export const orderInquiry = (isShop: boolean): BillListKind<Query, AskedOrder, OrderSums, Reply> => ({
  pageKey: key,
  texts: key,
  service: 'scm',
  url: 'ScmpoManager/QueryDataPaging',
  pageFields: ['skipCount', 'maxResultCount'],
  query: ({ ouId, ouName }) => ({
    purchaseOuId: [ouId],
    stockOuId: [ouId],
    stockId: [],
    supplierId: [],
    createdBy: [],
    status: [],
    purchaseTypeIds: [],
    billCode: '',
    checkTimeStart: '',
    checkTimeEnd: '',
    deliveryTimeStart: '',
    deliveryTimeEnd: '',
    deliveryDay: '',
    Sorting: '',
    [named('purchaseOuId')]: ouName,
    [named('stockOuId')]: ouName,
  }),
  sentFields: withoutNameFields,
  presets: (asked, { scope }) => void restrict(asked, scope),
  rows: ({ pagedResultDtoList, totalDto }) => ({ ...pagedResultDtoList, totals: totalDto }),
  tabs: [],
  // A shop looks at its last seven days.
  period: {
    offers: isShop ? ['last7days'] : ['today', 'yesterday', 'last7days', 'thisMonth', 'lastMonth'],
    first: isShop ? 'last7days' : 'today',
    custom: true,
    fields: ([billTimeStart, billTimeEnd]) => ({ billTimeStart, billTimeEnd }),
  },
  search: [{ field: 'billCode', text: ['BillCode', '单号'] }],
  filters: [
    { kind: 'dates', label: ['effectiveDate', '生效日期'], from: 'checkTimeStart', to: 'checkTimeEnd' },
    {
      kind: 'dates',
      label: ['purchaseOrderDeliveryDate', '交货日期'],
      from: 'deliveryTimeStart',
      to: 'deliveryTimeEnd',
    },
    purchaseFilter('inquiredOu', key),
    purchaseFilter('stockOu', key),
    {
      ...purchaseFilter('stock', key),
      needs: ({ stockOuId }) => ((stockOuId as unknown[]).length ? undefined : ['stockOuName', '库存组织']),
    },
    purchaseFilter('supplier', key),
    people.author,
    { kind: 'status', label: ['BillStauts', '单据状态'], field: 'status' },
    purchaseFilter('purchaseType', key),
  ],
  detail: (id, _context, row) =>
    `pages/supplyChain/purchaseOrderInquiry/purchaseOrderInquiryDetail/purchaseOrderInquiryDetail?id=${id}&purchaseOuId=${row?.purchaseOuId}`,
})
