import type { Text } from '@/api'
import type { BillListKind, ListedBill } from '@/bills/list'
import type { ListContext } from '@/lists'
import { GET_DAY, patch } from '@/common'
import { idsOf, namesOf, ouRequest } from '@/select'
import type { Scope } from '@/store'
import { assumedCalls } from './calls'

export interface ListedOrder extends ListedBill {
  billCode: string
  createdTime?: string
  createDate?: string
  ouName: string
  shopId: number
  shopName: string
  status: number
  statusName: string
  qty: number
  isBuyOut?: boolean
  amount?: number
}

interface Query {
  RouteName: string
  ouId: number[]
  ouName: string
  billCode: string
  status: number[]
  shopId: number[]
  shopName: string
  createdTimeS: Date | ''
  createdTimeE: Date | ''
}

const query = (RouteName: string, { ouId, ouName }: Scope): Query => ({
  RouteName,
  ouId: [ouId],
  ouName,
  billCode: '',
  status: [],
  shopId: [],
  shopName: '',
  createdTimeS: GET_DAY(-6, 'begin'),
  createdTimeE: GET_DAY(0, 'end'),
})

const tab = (text: Text, status: number[] = []) => ({ text, fields: { status } })
const reviewed = [
  tab(['all', '全部']),
  tab(['onTakeEffect', '未生效'], [0, 1, 2, 3]),
  tab(['alreadyTakeEffect', '已生效'], [4]),
]
const isFixed = ({ scope }: ListContext) => scope.isStore

type OrderList = BillListKind<Query, ListedOrder>

const list = (
  pageKey: string,
  ownFields: Pick<OrderList, 'url' | 'detail' | 'add'> & Partial<OrderList>,
): OrderList => ({
  pageKey,
  service: 'mPlan',
  query: (scope) => query(pageKey, scope),
  pageFields: ['skipCount', 'maxResultCount'],
  isOfShop: true,
  presets(listQuery, { scope: { shop } }) {
    if (shop) patch(listQuery, { shopId: [shop.id], shopName: shop.name })
  },
  tabs: reviewed,
  search: [{ field: 'billCode', text: ['BillCode', '单号'] }],
  filters: [
    { kind: 'dates', label: ['CreatedDate', '创建日期'], from: 'createdTimeS', to: 'createdTimeE' },
    {
      kind: 'pick',
      key: 'ou',
      label: ['Ou', '组织'],
      ids: 'ouId',
      names: 'ouName',
      isLocked: isFixed,
      request: () => ouRequest('ou', { multiple: true }),
      take: (rows) => ({ ouId: idsOf(rows), ouName: namesOf(rows, 'ouName'), shopId: [], shopName: '' }),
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
        params: { RouteName: pageKey, OuIdList: ouId },
      }),
      take: (rows) => ({ shopId: idsOf(rows), shopName: namesOf(rows, 'shopName') }),
    },
  ],
  ...ownFields,
})

const newProductOrder = (id: number) =>
  `pages/inv/demandForecast/demandForecastDetail?id=${id || -1}&from=demandForecast`
const buyOutOrder = (id: number) => `pages/inv/buyOutOrder/buyOutOrderDetail?id=${id}`
const addAt = (address: string): OrderList['add'] => ({ ways: () => [{ text: ['Add', '新增'], address }] })

const unused = {
  checker: [],
  createdBy: [],
  brands: [],
  isDistribution: [],
  syncStatus: [],
  checkTimeS: '',
  checkTimeE: '',
  buyOutType: '',
  paymentWay: '',
  paymentStatus: '',
  businessState: '',
}

interface PlanningKind {
  title: Text
  list: OrderList
  /** How its states are shown, if not as those of all bills: 4 is done. */
  states?: Record<number, number>
}
const kindsOf = <Key extends string>(kinds: Record<Key, PlanningKind>) => kinds

export const kinds = kindsOf({
  newProduct: {
    title: ['newProductOrder', '新品首配单'],
    list: list('newProductOrder', {
      url: assumedCalls.newProductList,
      detail: newProductOrder,
      add: addAt(newProductOrder(0)),
    }),
  },
  buyOut: {
    title: ['buyOutOrder', '买断单'],
    list: list('buyOutBill', {
      url: 'BuyOutOrder/GetList',
      detail: buyOutOrder,
      add: addAt(buyOutOrder(0)),
      query: (scope) => ({ ...unused, ...query('buyOutBill', scope) }),
    }),
  },
  replenish: {
    title: ['replenishOrder', '补货单'],
    // A proposal is done once its shop has submitted it.
    states: { 1: 4 },
    list: list('procurementOrder', {
      url: assumedCalls.replenishList,
      add: undefined,
      tabs: [tab(['all', '全部']), tab(['notSubmitted', '未提交'], [0]), tab(['submitted', '已提交'], [1])],
      // An order stands in the list once for each of its shops.
      detail: (id, _context, row) =>
        `pages/inv/procurementOrder/procurementOrderDetail?id=${id}&shopId=${row?.shopId}&from=${encodeURIComponent(JSON.stringify({ ouName: row?.ouName, shopName: row?.shopName }))}`,
    }),
  },
})
