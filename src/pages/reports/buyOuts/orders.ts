import type { ListKind } from '@/lists'
import { pageAddress } from '@/platform'
import { askOfShops, type BuyOutOrder } from '@/reports/question'
import { needsShop, ownShop, shopFilters } from './place'

export interface OrdersQuery {
  OuId: number[]
  OuName: string
  ShopId: number[]
  ShopName: string
  StartTime: Date | ''
  EndTime: Date | ''
  BillCode: string
  Type: number
  BarCode: string
  ProductCode: string
  /** The kind of rows; it isn't sent. */
  by?: 'shop' | 'order' | 'goods'
}

/** The filters that each tab ignores. */
export const ignoredFilters = {
  shop: ['BillCode', 'BarCode', 'ProductCode'],
  order: ['BarCode', 'ProductCode'],
  goods: [],
} as const
const tabs = { shop: ['setByShop', '按店铺'], order: ['ByOrder', '按订单'], goods: ['byDetail', '按明细'] } as const
export const kinds = Object.keys(tabs) as (keyof typeof tabs)[]

export const orders: ListKind<OrdersQuery, BuyOutOrder> = {
  texts: 'Report',
  ask(body, { signal }) {
    const { by = 'shop', ...query } = body as OrdersQuery
    const emptied = Object.fromEntries(ignoredFilters[by].map((field) => [field, '']))
    return askOfShops(
      'scre',
      `ScBuyOutOrderTrackManagement/${by === 'goods' ? 'GetProductOrderDtl' : 'GetProductOrder'}`,
      { ...query, ...emptied },
      signal,
      'ShopId',
    )
  },
  query() {
    const { ouId, ouName, shopIds, shopName } = ownShop()
    return {
      OuId: [ouId],
      OuName: ouName,
      ShopId: shopIds,
      ShopName: shopName,
      StartTime: '',
      EndTime: '',
      BillCode: '',
      Type: 0,
      BarCode: '',
      ProductCode: '',
    }
  },
  tabs: kinds.map((by) => ({ text: [...tabs[by]], fields: { by, Type: by === 'shop' ? 0 : 1 } })),
  needs: ({ by, ShopId }) => (!by || by === 'shop' ? undefined : needsShop(ShopId)),
  period: {
    offers: ['last7days', 'thisMonth', 'lastMonth'],
    first: 'last7days',
    custom: true,
    fields: ([StartTime, EndTime]) => ({ StartTime, EndTime }),
  },
  filters: [
    ...shopFilters<OrdersQuery>({ ouId: 'OuId', ouName: 'OuName', shopId: 'ShopId', shopName: 'ShopName' }),
    { kind: 'text', label: ['billNo', '单号'], field: 'BillCode' },
    { kind: 'text', label: ['BarCode', '条码'], field: 'BarCode' },
    { kind: 'text', label: ['ProductCode', '商品编码'], field: 'ProductCode' },
  ],
  empty: ['noBuyOuts', '这段时间没有买断'],
}
export const paymentDatesAddress = ({ billCode, shopName }: BuyOutOrder) =>
  pageAddress('/pages/Report/buyoutOrderTracking/estimatedPaymentDate', { billCode, shopName })
