import { GET_DAY, patch } from '@/common'
import type { Text } from '@/api'
import type { BillListKind } from '@/bills/list'
import type { ListContext, PickFilter } from '@/lists'
import type { PageOfRows } from '@/components'
import { ouRequest, stockRequest, type SelectRow } from '@/select'
import { inAnyCheckState } from '../assumed'
import { listMasks, maskConsignee } from '../consignee'
import { checkStatuses, shippedStatuses, waitingStatuses, type OmniNote } from '../omniNote'

/** `pickupCode` is the code that the customer has shown, if the list was searched by it. */
export type ListedNote = OmniNote & { pickupCode?: string }

const RouteName = 'allChannelsInvoice'

const query = () => ({
  routeName: RouteName,
  billCode: '',
  soDateStart: GET_DAY(-6, 'begin') as Date | '',
  soDateEnd: GET_DAY(0, 'end') as Date | '',
  dispatchStatus: [],
  transCode: '',
  doDateStart: '',
  doDateEnd: '',
  memberCode: '',
  businessStatusList: waitingStatuses,
  deliveryOuId: [] as number[],
  deliveryShopId: [] as number[],
  deliveryStockId: [] as number[],
  deliveryOuName: '' as string | string[],
  deliveryShopName: '' as string | string[],
  deliveryStockName: '' as string | string[],
  logisticsId: [],
  waybillCode: '',
  distributionModeid: '',
  consignee: '',
  consigneeMobile: '',
  ouId: [] as number[],
  ouName: '',
  shopId: [] as number[],
  shopName: '',
  pickupCode: '',
  checkStatus: 1 as number | '',
  sorting: '',
})
type Query = ReturnType<typeof query>

type Ou = 'ouId' | 'deliveryOuId'
const isOwn = ({ scope }: ListContext) => scope.isStore

/** A filter for one organisation. `below` are the fields that depend on it. */
const ouFilter = (key: Ou, label: Text, below: Partial<Query>): PickFilter<Query> => {
  const names = key === 'ouId' ? 'ouName' : 'deliveryOuName'
  return {
    kind: 'pick',
    key,
    label,
    ids: key,
    names,
    request: () => ouRequest(key),
    isLocked: key === 'ouId' ? undefined : isOwn,
    take: ([row]: SelectRow[]) => ({ [key]: [row.id], [names]: row.ouName, ...below }),
  }
}
const shopFilter = (key: 'shopId' | 'deliveryShopId', label: Text, ou: Ou): PickFilter<Query> => {
  const names = key === 'shopId' ? 'shopName' : 'deliveryShopName'
  return {
    kind: 'pick',
    key,
    label,
    ids: key,
    names,
    request: (listQuery) => ({
      key,
      control: 'shop',
      titleLangKey: 'Shop',
      params: { routeName: RouteName, ouId: listQuery[ou][0] ?? '', ShopTypeid: '' },
    }),
    isLocked: key === 'shopId' ? undefined : isOwn,
    take: ([row]: SelectRow[]) => ({ [key]: [row.id], [names]: row.shopName }),
  }
}

/** A user who searches for one order doesn't know whether it is packed. */
const search: { field: keyof Query; text: Text }[] = [
  { field: 'billCode', text: ['BillCode', '单号'] },
  { field: 'pickupCode', text: ['pickupCode', '提货码'] },
  { field: 'waybillCode', text: ['waybillCode', '运单号'] },
  { field: 'transCode', text: ['platformOrderCode', '平台单号'] },
  { field: 'consigneeMobile', text: ['consigneeMobile', '收货电话'] },
]

const noDelivery = { deliveryShopId: [], deliveryShopName: '', deliveryStockId: [], deliveryStockName: '' }

export const noteList: BillListKind<Query, ListedNote, unknown, PageOfRows<ListedNote>> = {
  pageKey: RouteName,
  service: 'omsPort',
  url: 'OmsDnOmniManagement/DnOmniResult',
  query,
  isOfStock: true,
  presets(asked, { scope: { shop, ouId, ouName } }) {
    if (!shop) return
    Object.assign(asked, {
      deliveryOuId: [ouId],
      deliveryOuName: ouName,
      // Orders that a warehouse packs belong to no shop, though a shop may have the same number.
      ...(!shop.type && { deliveryShopId: [shop.id], deliveryShopName: [shop.name] }),
      deliveryStockId: [shop.stockId],
      deliveryStockName: [shop.stockName],
    })
  },
  rows({ items, totalCount }, { pickupCode }) {
    const rows = maskConsignee(items ?? [], listMasks)
    return { totalCount, items: rows.map((row) => patch(row, { pickupCode })) }
  },
  tabs: [
    { text: ['all', '全部'], fields: { businessStatusList: [], checkStatus: '' } },
    {
      text: ['WaitingForShipment', '等待发货'],
      fields: { businessStatusList: waitingStatuses },
      parts: checkStatuses.map(({ text, checkStatus }) => ({ text, fields: { checkStatus } })),
    },
    { text: ['shipped', '已发货'], fields: { businessStatusList: shippedStatuses, checkStatus: '' } },
  ],
  firstTab: 1,
  search: search.map((entry) => ({ ...entry, also: inAnyCheckState })),
  filters: [
    { kind: 'dates', label: ['orderDate', '下单日期'], from: 'soDateStart', to: 'soDateEnd' },
    { kind: 'dates', label: ['deliveryDate', '发货日期'], from: 'doDateStart', to: 'doDateEnd' },
    ouFilter('deliveryOuId', ['deliveryOu', '发货组织'], noDelivery),
    shopFilter('deliveryShopId', ['deliveryShop', '发货店铺'], 'deliveryOuId'),
    {
      kind: 'pick',
      key: 'deliveryStockId',
      label: ['deliveryStock', '发货仓库'],
      ids: 'deliveryStockId',
      names: 'deliveryStockName',
      isLocked: isOwn,
      request: ({ deliveryOuId }) =>
        stockRequest(
          'deliveryStockId',
          { RouteName, OuIdList: deliveryOuId, containOoss: 0 },
          { contactControl: true },
        ),
      take: ([row]) => ({ deliveryStockId: [row.id as number], deliveryStockName: row.stockName as string }),
    },
    ouFilter('ouId', ['orderOu', '开单组织'], { shopId: [], shopName: '' }),
    shopFilter('shopId', ['orderStore', '开单店铺'], 'ouId'),
    { kind: 'text', label: ['consignee', '收货人'], field: 'consignee' },
    { kind: 'text', label: ['memberCode', '会员'], field: 'memberCode' },
  ],
  detail(id, _context, row) {
    const code = row?.pickupCode ? `&pickupCode=${encodeURIComponent(row.pickupCode)}` : ''
    return `pages/inv/allChannelsInvoiceReview/allChannelsInvoiceReviewModify?id=${id}&ouId=${row?.ouId ?? ''}${code}`
  },
}
