import { serviceUrl } from '@/api'
import type { ListKind } from '@/lists'
import { pageAddress } from '@/platform'
import { askReport } from '@/reports/question'
import { asker } from '@/reports/whose'

interface Query {
  RouteName: string
  ouId: number
  OuName: string
  shopId: number
  shopName: string
  customerId?: number
  sorting: string
  seachKey: string
  memberCode: string
  memberPhone: string
  productCode: string
  smallTicketNo: string
  billCode: string
  onlineOrOffline: number
  billDateStart?: Date
  billDateEnd?: Date
}

export interface SoldBill {
  id: number
  billCode: string
  billDate: string
  saleTypeName: string
  shopName?: string
  employeeName: string
  memberName: string
  mbCardCode: string
  qty: number
  payamount: number
  actualPayamount: number
}

interface BillTotals {
  totalCount: number
  allQty: number
  allPayamount: number
  allActualPayamount: number
}

const lock = { shop: 'shopId', customer: 'customerId' }

/** The orders that the shops' tills have sold. */
export const salesDetails = (): ListKind<Query, SoldBill, BillTotals> => ({
  texts: 'ReportQuery',
  async ask(body, { signal }) {
    const { items } = await askReport<{ items: SoldBill[] | null }>(
      'retailreport',
      'RetailPosOrder/QueryOnDuty',
      body,
      { signal, lock },
    )
    // Without the totals it isn't known which page is the last.
    const totals = await askReport<BillTotals>('retailreport', 'RetailPosOrder/QueryOnDutyTotal', body, {
      signal,
      lock,
    })
    return { items, totalCount: totals.totalCount, totals }
  },
  query: ({ ouId, ouName, shop }) => ({
    RouteName: 'Retailquery',
    ouId,
    OuName: ouName,
    shopId: shop?.id ?? 0,
    shopName: shop?.name ?? '',
    ...(asker().isCustomer && { customerId: asker().customerId }),
    sorting: '',
    seachKey: '',
    memberCode: '',
    memberPhone: '',
    productCode: '',
    smallTicketNo: '',
    billCode: '',
    onlineOrOffline: 0,
  }),
  period: {
    offers: ['today', 'yesterday', 'last7days', 'thisMonth', 'lastMonth'],
    first: 'last7days',
    custom: true,
    fields: ([billDateStart, billDateEnd]) => ({ billDateStart, billDateEnd }),
  },
  search: [{ field: 'seachKey', text: ['billOrPhone', '单号、小票号、手机号或会员卡'] }],
  filters: [
    {
      kind: 'pick',
      key: 'shopId',
      label: ['shop', '店铺'],
      ids: 'shopId',
      names: 'shopName',
      isLocked: ({ scope }) => scope.isStore,
      request: ({ ouId }, { t }) => ({
        key: 'shopId',
        title: t('chooseStore', '选店铺'),
        leftProp: 'shopCode',
        rightProp: 'shopName',
        type: 'post',
        queryKey: 'SearchKey',
        url: serviceUrl('basicPort', 'ShopManagement/GetAllForSelect'),
        params: {
          routeName: 'Retailquery',
          ouIdList: [ouId],
          customerSupplierId: asker().isCustomer ? asker().customerId : 0,
          SearchKey: '',
          shopTypeid: 0,
          opAreaIds: [],
        },
      }),
      take: ([{ id, shopName }]) => ({ shopId: Number(id), shopName: String(shopName) }),
    },
    { kind: 'text', label: ['billCode', '单号'], field: 'billCode' },
    { kind: 'text', label: ['SmallTicketNo', '小票号'], field: 'smallTicketNo' },
    { kind: 'text', label: ['ProductCode', '商品编码'], field: 'productCode' },
    { kind: 'text', label: ['MemberCode', '会员卡号'], field: 'memberCode' },
    { kind: 'text', label: ['memberPhone', '会员手机'], field: 'memberPhone' },
    {
      kind: 'choice',
      label: ['onlineOrOffline', '销售渠道'],
      field: 'onlineOrOffline',
      options: [
        { value: 0, text: ['all', '全部'] },
        { value: 1, text: ['onlineSales', '线上'] },
        { value: 2, text: ['offlineSales', '线下'] },
      ],
    },
  ],
  detail: (id) => pageAddress('/pages/Report/retailquery/retailDetailRouter/retailDetailRouter', { id }),
  opensFirst: false,
  empty: ['noOrders', '这段时间没有订单'],
})
