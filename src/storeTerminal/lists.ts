import { call, type Text } from '@/api'
import type { ListContext, ListKind, PickFilter } from '@/lists'
import { treeFilter, trees } from '@/masterData'
import { useScope, type Scope } from '@/store'
import { ownCustomer } from './shops'

/*
 * Shared by the lists of the store terminal: whose records they show, and their filters.
 * Store users always see their own shop, customers' users the shops of their customer.
 */

/** Fields that every list of shops' records has. */
export interface OfShops {
  ouIds: number[]
  ouName: string
  shopIds: number[]
  shopIdsName: string
}
export const shopFields = ({ ouId, ouName, shop }: Scope): OfShops => ({
  ouIds: [ouId],
  ouName,
  shopIds: shop ? [shop.id] : [],
  shopIdsName: shop?.name ?? '',
})

/** Limits a list to the shops of the customer for whom the user works. */
export async function presetShops(query: { shopIds: number[] }, { scope }: ListContext) {
  if (!scope.isCustomer) return
  const shopPage = await call.post<{ items: { id: number }[] | null }>('basicPort', 'ShopManagement/GetAllForSelect', {
    ...shopParams('materialReq', [scope.ouId]),
    SkipCount: 0,
    MaxResultCount: 999_999,
  })
  // A customer without shops sees nothing: an empty list of ids would mean all shops.
  query.shopIds = shopPage.items?.length ? shopPage.items.map(({ id }) => Number(id)) : [-1]
}

const shopParams = (routeName: string, ouIdList: number[]) => ({
  routeName,
  ouIdList,
  SearchKey: '',
  customerSupplierId: ownCustomer(),
  shopWorkPropertyids: [1, 5],
  ShopTypeid: '',
  status: -1,
})
const isFixed = ({ scope }: ListContext) => scope.isStore

/** Choosing another organisation clears the shops. */
export const ouFilter = <Q extends OfShops>(): PickFilter<Q> => ({
  ...treeFilter<Q>({
    key: 'outOu',
    label: ['Ou', '组织'],
    title: ['SelectOu', '选组织'],
    ids: 'ouIds',
    names: 'ouName',
    tree: () => trees.organisations({ ouType: 2 }),
    clears: { ...(useScope().isCustomer ? {} : { shopIds: [], shopIdsName: '' }) } as unknown as Partial<Q>,
  }),
  isLocked: ({ scope }) => scope.isStore || scope.isCustomer,
})

export const shopFilter = <Q extends OfShops>(routeName: string): PickFilter<Q> => ({
  kind: 'pick',
  key: 'shopId',
  label: ['Shop', '店铺'],
  ids: 'shopIds',
  names: 'shopIdsName',
  isLocked: isFixed,
  request: ({ ouIds }, { t }) => ({
    key: 'shopId',
    control: 'shop',
    title: t('chooseStore', '选店铺'),
    multiple: true,
    params: shopParams(routeName, ouIds),
  }),
  take: (rows) =>
    ({
      shopIds: rows.map(({ id }) => Number(id)),
      shopIdsName: rows.map(({ shopName }) => shopName).join(','),
    }) as Partial<Q>,
})

/** The query of the three lists of requests. */
export interface RequestQuery extends OfShops {
  RouteName: string
  billCode: string
  CreatedBy: string
  materialType: number
  createdIds: number[]
  createStartTime: Date | '' | null
  createEndTime: Date | '' | null
  checkStartTime: Date | '' | null
  checkEndTime: Date | '' | null
  status: number
  billStatus: number
  isReject: boolean
}

export interface ListedRequest {
  id: number
  billCode: string
  shopName: string
  customerName: string
  status: number
  billStatusName: string
  createdTime: string
  reqQty: number
  checkOpinion?: string
}

const tab = (text: Text, billStatus: number, isReject = false) => ({ text, fields: { billStatus, isReject } })

export const requestList = <Q extends RequestQuery = RequestQuery>(
  { pageKey, service, detail }: { pageKey: string; service: string; detail: string },
  extraFields: object = {},
): ListKind<Q, ListedRequest> => ({
  pageKey,
  service: 'storeterminal',
  texts: 'StoreTerminalLaugale',
  url: `${service}/GetList`,
  isOfShop: true,
  query: (scope) =>
    ({
      RouteName: pageKey,
      billCode: '',
      ...shopFields(scope),
      CreatedBy: '',
      materialType: 0,
      createdIds: [],
      createStartTime: null,
      createEndTime: null,
      checkStartTime: null,
      checkEndTime: null,
      status: 0,
      billStatus: 1,
      isReject: false,
      ...extraFields,
    }) as unknown as Q,
  presets: presetShops,
  tabs: [
    tab(['notAudit', '未审核'], 1),
    tab(['auditDone', '已审核'], 2),
    tab(['Rejected', '已驳回'], 0, true),
    tab(['haveOutbound', '已出库'], 3),
    tab(['Hassigned', '已签收'], 4),
    tab(['all', '全部'], 0),
  ] as ListKind<Q, ListedRequest>['tabs'],
  search: [{ field: 'billCode', text: ['PleaseEnterTheOrderNumber', '请输入单号'] }],
  filters: [
    ouFilter<Q>(),
    shopFilter<Q>(pageKey),
    { kind: 'dates', label: ['CreatedDate', '创建日期'], from: 'createStartTime', to: 'createEndTime' },
    { kind: 'dates', label: ['AuditDate', '审核日期'], from: 'checkStartTime', to: 'checkEndTime' },
  ],
  // A new request asks for its shop first, so on a tablet it doesn't open automatically.
  detail: (id) => (id ? `${detail}?id=${id}` : ''),
  add: { ways: () => [{ text: ['Add', '新增'], address: detail }] },
})
