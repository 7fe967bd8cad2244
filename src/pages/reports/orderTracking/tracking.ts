import { call, type Text } from '@/api'
import { dayText, getEndTime, getStartTime, serverTime } from '@/common'
import { BlockedError, type PageOfRows } from '@/components'
import { daysOf } from '@/lists'
import { stored } from '@/platform'
import { daysOfRecord, fieldsFrom } from '@/reports/bi'
import type { WalkKind, WalkQuestion } from '@/reports/levels'
import { askReport, assumed, type TrackedOrders } from '@/reports/question'
import type { SearchFields } from '@/reports/search'
import { columnsOf } from '@/reports/shown'
import { asker, placeMissing } from '@/reports/whose'
import { kept, useScope } from '@/store'

type Searched = Pick<
  SearchFields,
  | 'theaterGeneralManager'
  | 'marketLeader'
  | 'customerIds'
  | 'customerIdName'
  | 'areaParentIds'
  | 'areaParentIdName'
  | 'opAreaIds'
  | 'opAreaIdsName'
>
export interface TrackingQuestion extends WalkQuestion, Searched {
  /** The levels that are open so far: who is responsible for the area, then one customer, then one of the customer's goods. */
  manager?: { areaParentId: number; areaId: number; name: string }
  /** The areas of the user's own shop, which replace a manager's areas. */
  ownAreas?: { curOpAreaIds1: number; curOpAreaIds2?: number }
  customer?: { id: number; name: string }
  productId?: number
}
const nobodySearched: Searched = {
  theaterGeneralManager: '',
  marketLeader: '',
  customerIds: [],
  customerIdName: '',
  areaParentIds: [],
  areaParentIdName: '',
  opAreaIds: [],
  opAreaIdsName: '',
}

interface Own {
  shopId: number
  customerId: number
  customerName?: string
  opAreaId1?: number
  opAreaId2?: number
}

/**
 * The query that the report begins with. Users who work for a shop or a customer begin with its own orders, and can't go up a
 * level. Without a customer there is nothing to request.
 */
export async function beginning(): Promise<{ firstQuestion?: TrackingQuestion }> {
  const { ouId, ouName } = useScope()
  const { isStore, isCustomer, shop, customerId } = asker()
  const commonFields = { days: 'today' as const, ouIds: [ouId], ouName, ...nobodySearched }
  if (!isStore && !isCustomer) return { firstQuestion: { ...commonFields, level: 'managers' } }
  const missing = placeMissing()
  if (missing) throw new BlockedError(missing)
  const ownCustomer = isStore
    ? shop && (await call.get<Own | null>('sale', 'SaleFollowBI/GetShopDetails', { shopId: shop.id }))
    : {
        shopId: 0,
        customerId,
        opAreaId1: undefined,
        opAreaId2: undefined,
        customerName: kept.ContactDetail.get()?.contactName,
      }
  if (!ownCustomer?.customerId) return {}
  const name = ownCustomer.customerName ?? shop?.name ?? ''
  return {
    firstQuestion: {
      ...commonFields,
      level: 'goods',
      name,
      customer: { id: ownCustomer.customerId, name },
      ownAreas: ownCustomer.opAreaId1
        ? { curOpAreaIds1: ownCustomer.opAreaId1, curOpAreaIds2: ownCustomer.opAreaId2 }
        : undefined,
      ...(ownCustomer.shopId && { shop: { id: ownCustomer.shopId, name: shop?.name ?? '' } }),
    },
  }
}

/** The values that the report passes to its landscape page: which of the four levels is shown, and for what. */
interface LandscapeVal {
  isCus_cus?: boolean
  isCus_cus_goodslist?: boolean
  isCus_cus_goodsDetail?: boolean
  curOpAreaIds1?: number
  curOpAreaIds2?: number
  curWarZoneManagerName?: string
  curCustomerId?: number
  curCustomerName?: string
  curProductId?: number
  curProductName?: string
  params?: Record<string, unknown>
}
export const landscapeVal = stored<LandscapeVal>('landscapeVal', { in: 'session', until: 'signOut' })

export function landscapeQuestion(handed: LandscapeVal, firstQuestion: TrackingQuestion): TrackingQuestion {
  const days = daysOfRecord(handed.params ?? {}, firstQuestion.days)
  // Users who begin with a customer can't go up a level.
  if (firstQuestion.customer) return { ...firstQuestion, days }
  const { isCus_cus: ofManager, isCus_cus_goodslist: ofCustomer, isCus_cus_goodsDetail: ofGoods } = handed
  const { curCustomerName = '', curProductName = '', curWarZoneManagerName = '' } = handed
  const areas = { areaParentId: handed.curOpAreaIds1 ?? 0, areaId: handed.curOpAreaIds2 ?? 0 }
  const question = { ...fieldsFrom(handed.params ?? {}, firstQuestion), days }
  const manager = { ...areas, name: curWarZoneManagerName }
  const customer = { id: handed.curCustomerId ?? -1, name: curCustomerName }
  if (ofGoods) {
    const productId = handed.curProductId ?? -1
    return { ...question, level: 'orders', name: curProductName, manager, customer, productId }
  }
  if (ofCustomer) return { ...question, level: 'goods', name: curCustomerName, manager, customer }
  if (ofManager) return { ...question, level: 'customers', name: curWarZoneManagerName, manager }
  return { ...question, level: 'managers', name: '' }
}

/** The fields of the request for a level. The search of a higher level narrows the lower ones too. */
function bodyOf({
  level,
  days,
  ouIds,
  ouName,
  shop,
  manager,
  ownAreas,
  customer,
  productId,
  ...searched
}: TrackingQuestion) {
  const [from, until] = daysOf(days, serverTime())
  return {
    ...(level !== 'managers' && { route: 'orderTrackingReport' }),
    dateTimeStart: getStartTime(from),
    dateTimeEnd: getEndTime(until),
    ouIds,
    ouName,
    shopIds: shop ? [shop.id] : [],
    shopName: shop?.name ?? '',
    customerIds: searched.customerIds,
    customerIdName: searched.customerIdName,
    warZoneManagerName: searched.theaterGeneralManager,
    marketingHeadName: searched.marketLeader,
    opAreaIds1: searched.areaParentIds,
    opAreaIds2: searched.opAreaIds,
    ...ownAreas,
    ...(manager && {
      curOpAreaIds1: manager.areaParentId,
      curOpAreaIds2: manager.areaId,
      curWarZoneManagerName: manager.name,
    }),
    ...(customer && { curCustomerId: customer.id }),
    ...(productId && { curProductId: productId }),
  }
}
const ask = <Answer>(method: string, question: object, signal: AbortSignal) =>
  askReport<Answer>('sale', `SaleFollowBI/${method}`, question, {
    signal,
    lock: { shop: 'shopIds', customer: 'customerIds' },
  })

const { word, money, count } = columnsOf<TrackedOrders>()
const figures = [
  count('undeliveredQty', 'notSentYet', '待发货数量'),
  count('qty', 'orderedQty', '订货数量'),
  count('deliveryQty', 'sentQty', '已发货数量'),
  money('amount', 'orderedAmount', '订货金额'),
]
type TrackingWalk = WalkKind<TrackedOrders, TrackingQuestion>
type Level = TrackingWalk['levels'][string]
const level = (
  summary: string,
  list: string,
  columns: Level['columns'],
  nextQuestion?: Level['nextQuestion'],
  caption?: Text,
): Level => ({
  columns,
  nextQuestion,
  caption,
  take: 20,
  async rows(question, { skip, take, signal }) {
    const body = { ...bodyOf(question), skipCount: skip, maxResultCount: take }
    const found = await ask<Partial<PageOfRows<TrackedOrders>> | null>(list, body, signal)
    return { items: found?.items ?? [], totalCount: found?.totalCount ?? 0 }
  },
  sums: async (question, signal) => (await ask<Partial<TrackedOrders> | null>(summary, bodyOf(question), signal)) ?? {},
  figures: (sums, t) => [
    { text: t('notSentYet', '待发货数量'), value: sums?.undeliveredQty },
    { text: t('orderedQty', '订货数量'), value: sums?.qty },
    { text: t('sentQty', '已发货数量'), value: sums?.deliveryQty },
    { text: t('orderedAmount', '订货金额'), value: sums?.amount, form: 'money', unit: t('element', '元') },
    { text: t('billCount2', '单数'), value: sums?.billCount },
  ],
})

export const trackingWalk = (initialQuestion: TrackingQuestion): TrackingWalk => ({
  title: ['orderTrackingReport', '订单跟踪'],
  pack: 'ReportQuery',
  initialQuestion,
  periods: ['today', 'yesterday', 'thisMonth', 'lastMonth'],
  ...(initialQuestion.level === 'managers' && {
    search: { type: 'orderTrackingReport', initialFilters: nobodySearched, isEverywhere: true },
  }),
  levels: {
    managers: level(
      'SearchSummaryData',
      assumed.trackedManagers,
      [
        {
          ...word('opAreaName2', 'BusinessArea', '业务地区'),
          below: ({ opAreaName1, warZoneManager }) => `${opAreaName1} ${warZoneManager}`,
        },
        ...figures,
        word('marketingHead', 'marketLeader', '市场负责人'),
      ],
      (row) => ({
        level: 'customers',
        name: `${row.opAreaName2} ${row.warZoneManager}`,
        manager: { areaParentId: row.opAreaId1, areaId: row.opAreaId2, name: row.warZoneManager },
      }),
    ),
    customers: level(
      'SummaryByWarZoneManager',
      assumed.trackedCustomers,
      [word('customerName', 'custName', '客户名称'), ...figures],
      ({ customerId, customerName }) => ({
        level: 'goods',
        name: customerName,
        customer: { id: customerId, name: customerName },
      }),
      ['orderTrackingReport005', '客户订货明细'],
    ),
    goods: level(
      'SummaryByCustomer',
      assumed.trackedGoods,
      [{ ...word('productName', 'ProductName', '商品名称'), below: ({ productCode }) => productCode }, ...figures],
      ({ productId, productName }) => ({ level: 'orders', name: productName, productId }),
      ['orderTrackingReport007', '订货主题明细'],
    ),
    orders: level(
      'SummaryBySoProduct',
      assumed.trackedOrders,
      [
        { ...word('billCode', 'billNo', '单号'), below: ({ specName }) => specName },
        ...figures,
        { ...word('billDate', 'orderDate', '下单日期'), value: ({ billDate }) => dayText(billDate) },
        {
          ...word('deliveryDate', 'promisedDate', '交货日期'),
          value: ({ deliveryDate }) => dayText(deliveryDate),
        },
      ],
      undefined,
      ['orderTrackingReport008', '商品订货明细'],
    ),
  },
})
