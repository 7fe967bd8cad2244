import { statusText } from '@/bills/review'
import type { Text } from '@/api'
import type { BillListKind, ListedBill } from '@/bills/list'
import type { Filter, ListContext } from '@/lists'
import { GET_DAY } from '@/common'
import { idsOf, namesOf, ouRequest } from '@/select'
import { kept, type Scope } from '@/store'
import { listedAs, type PlaceKey } from './application'

export interface ListedApplication extends ListedBill {
  billCode: string
  billDate: string
  status: number
  statusName: string
  shopName: string
  customer: string
  restrictTypeId: number
  restrictTypeName: string
  grouponAmount: number
  productQty: number
}

interface Query extends Record<string, unknown> {
  ouId: number[]
  OuName: string
  shopId: number[]
  shopName: string
  created_Time_Start: Date | ''
  created_Time_End: Date | ''
}

/** The till's list and the office's: how much they ask for at once, and where their bills open. */
const places = {
  till: {
    pageSize: 20,
    detail: 'pages/mobilePOS/POSCashier/groupPurchase/groupPurchaseDetailRouter/groupPurchaseDetailRouter',
  },
  office: { pageSize: 10, detail: 'pages/Report/grouppurchase/detail' },
}

const texts = (names: string) => Object.fromEntries(names.split(' ').map((name) => [name, '']))
const isFixed = ({ scope }: ListContext) => scope.isStore

function query(place: PlaceKey, { ouId, ouName, shop, isCustomer }: Scope): Query {
  // At the till, a user who works for several organisations begins with all of them.
  const hasAll = place === 'till' && kept.USER_INFO.get()?.versionType === 1 && !shop
  return {
    RouteName: listedAs[place],
    ouId: hasAll ? [] : [ouId],
    OuName: hasAll ? '' : ouName,
    shopId: shop ? [shop.id] : [],
    shopName: shop?.name ?? '',
    ...(place === 'office' && isCustomer && { customerId: kept.ContactDetail.get()?.id }),
    ...texts('sorting customer billCode manualCode status auditStatus moduleId effectTime_Start effectTime_End'),
    created_Time_Start: GET_DAY(-29, 'begin'),
    created_Time_End: GET_DAY(0, 'end'),
    ids: [],
  }
}

/** All first, then the states in the order of the review. Nobody ends an application early. */
const tabs = [
  { text: ['all', '全部'] as Text, fields: { status: '' } },
  ...[0, 1, 2, 3, 4, 5].map((status) => {
    const { languageKey = '', name } = statusText(status)
    return { text: [languageKey, name] as Text, fields: { status } }
  }),
]

/** The office's list sends its dates and times with slashes. */
const withSlashes = (query: object) =>
  Object.fromEntries(
    Object.entries(query).map(([name, value]: [string, unknown]) => [
      name,
      value instanceof Date ? value.toISOString().replaceAll('-', '/') : value,
    ]),
  )

const createdOn = {
  kind: 'dates',
  label: ['CreatedDate', '创建日期'],
  from: 'created_Time_Start',
  to: 'created_Time_End',
} satisfies Filter<Query>

export function applicationList(place: PlaceKey): BillListKind<Query, ListedApplication> {
  const { pageSize, detail } = places[place]
  const isOffice = place === 'office'
  const address = (id: number) => `${detail}?id=${id || -1}`
  return {
    pageKey: 'groupPurchase',
    service: 'retailPort',
    texts: 'MPOS',
    url: 'SdGrouponReq/GetAll',
    isOfShop: true,
    sentFields: isOffice ? withSlashes : undefined,
    pageSize,
    query: (scope) => query(place, scope),
    tabs,
    search: [
      { field: 'billCode', text: ['BillCode', '单号'] },
      { field: 'customer', text: ['Client', '客户'] },
    ],
    period: isOffice
      ? {
          offers: ['today', 'yesterday', 'last7days', 'last30days', 'halfYear'],
          first: 'today',
          custom: true,
          fields: ([from, to]) => ({ created_Time_Start: from, created_Time_End: to }),
        }
      : undefined,
    filters: [
      ...(isOffice ? [] : [createdOn]),
      { kind: 'dates', label: ['effectDate', '生效日期'], from: 'effectTime_Start', to: 'effectTime_End' },
      {
        kind: 'pick',
        key: 'ou',
        label: ['Ou', '组织'],
        ids: 'ouId',
        names: 'OuName',
        isLocked: isFixed,
        request: () => ouRequest('ou', { multiple: true }),
        take: (rows) => ({ ouId: idsOf(rows), OuName: namesOf(rows, 'ouName'), shopId: [], shopName: '' }),
      },
      {
        kind: 'pick',
        key: 'shop',
        label: ['Shop', '店铺'],
        ids: 'shopId',
        names: 'shopName',
        isLocked: isFixed,
        request: ({ ouId }) => ({
          key: 'shop',
          control: 'shop',
          multiple: true,
          params: { routeName: 'groupPurchase', OuIdList: ouId },
        }),
        take: (rows) => ({ shopId: idsOf(rows), shopName: namesOf(rows, 'shopName') }),
      },
      { kind: 'text', label: ['ManualCode', '手工单号'], field: 'manualCode' },
    ],
    detail: address,
    add: { ways: () => [{ text: ['Add', '新增'], address: address(0) }] },
  }
}
