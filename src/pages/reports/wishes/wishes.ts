import { call, ServerError } from '@/api'
import type { ListKind } from '@/lists'
import { askReport } from '@/reports/question'
import { asker, placeFilters, type PlaceQuery } from '@/reports/whose'
import { useScope } from '@/store'

interface Query extends PlaceQuery {
  RouteName: string
  regisStartTIme: Date | ''
  regisEndTIme: Date | ''
  productName: string
  productCode: string
  barCode: string
  memberMobile: string
  memberName: string
  intentionStatus: number | ''
  customerId?: number
}
/** Goods that a member would have bought, had the shop had them. */
export interface Wish {
  id: number
  ouId: number
  shopId: number
  shopIdName: string
  mbCardCode: string
  mobile: string
  memberName: string
  skuId: number
  skuSpecValue: string
  productName: string
  qty: number
  remark: string
  /** 1: with a reminder, 2: without one. */
  intentionStatus: number
  createdTime: string
}

const service = 'SdBackorderIntentionRegistration'
const ask = (body: object, signal?: AbortSignal) =>
  askReport<{ items?: Wish[] | null; totalCount?: number }>('retailPort', `${service}/GetAll`, body, {
    signal,
    lock: { shop: 'shopId', customer: 'customerId' },
  })

const defaultQuery = (): Query => {
  const { ouId, ouName } = useScope()
  const { isStore, isCustomer, shop, customerId } = asker()
  const ownShop = isStore && shop
  return {
    RouteName: 'shortageIntention',
    ouIds: [ouId],
    ouName,
    shopIds: ownShop ? [ownShop.id] : [],
    shopName: ownShop ? ownShop.name : '',
    opAreaIds: [],
    opAreaName: '',
    regisStartTIme: '',
    regisEndTIme: '',
    productName: '',
    productCode: '',
    barCode: '',
    memberMobile: '',
    memberName: '',
    intentionStatus: '',
    ...(isCustomer && { customerId }),
  }
}
/** The query, with the service's own field names for places. */
const bodyOf = ({ ouIds, shopIds, opAreaIds: _areas, opAreaName: _names, ...query }: Partial<Query>) => ({
  ...query,
  ouId: ouIds,
  ouName: [],
  shopId: shopIds,
  sorting: '',
})

export const wishes: ListKind<Query, Wish> = {
  texts: 'ReportQuery',
  ask: (body, { signal }) => ask(body, signal),
  query: defaultQuery,
  sentFields: bodyOf,
  period: {
    offers: ['last7days', 'thisMonth', 'lastMonth'],
    first: 'last7days',
    custom: true,
    fields: ([regisStartTIme, regisEndTIme]) => ({ regisStartTIme, regisEndTIme }),
  },
  search: [
    { field: 'memberMobile', text: ['mobile', '手机号'] },
    { field: 'memberName', text: ['memberName', '会员姓名'] },
    { field: 'productName', text: ['ProductName', '商品名称'] },
  ],
  filters: [
    {
      kind: 'choice',
      label: ['remindState', '提醒状态'],
      field: 'intentionStatus',
      options: [
        { value: 1, text: ['remind', '提醒'] },
        { value: 2, text: ['NoRemind', '不提醒'] },
      ],
    },
    ...placeFilters<Query>({ routeName: 'shortageIntention' }).slice(0, 2),
    { kind: 'text', label: ['ProductCode', '商品编码'], field: 'productCode' },
    { kind: 'text', label: ['BarCode', '条码'], field: 'barCode' },
  ],
  empty: ['noWishes', '这段时间没有登记'],
}

/** Reads a registration again, since colleagues may have changed it. */
export async function reloadWish({ id, ouId, shopId, mobile, createdTime }: Wish) {
  const day = new Date(createdTime)
  const fields = {
    ...defaultQuery(),
    ouIds: [ouId],
    shopIds: [shopId],
    memberMobile: mobile,
    regisStartTIme: new Date(new Date(day).setHours(0, 0, 0, 0)),
    regisEndTIme: new Date(new Date(day).setHours(23, 59, 59, 999)),
  }
  const { items } = await ask({ ...bodyOf(fields), SkipCount: 0, MaxResultCount: 200 })
  return items?.find((wish) => wish.id === id) ?? Promise.reject(new ServerError('该登记已不存在'))
}

/** Saves the changes. The service expects a whole registration, so all other fields are sent with their current values. */
export function save(
  { id, ouId, shopId, mbCardCode, mobile, memberName, skuId, qty, remark, intentionStatus }: Wish,
  changes: Partial<Pick<Wish, 'remark' | 'intentionStatus'>>,
) {
  return call.put('retailPort', `${service}/Update`, [
    { id, groupId: 0, ouId, shopId, mbCardCode, mobile, memberName, skuId, qty, remark, intentionStatus, ...changes },
  ])
}
