import type { Text } from '@/api'
import type { BillListKind, Filter, ListedBill } from '@/bills/list'
import { CHECK_MONTH_BALANCE, seals } from '@/bills/review'
import type { ListContext } from '@/lists'
import { TIMEZONE_TRANS } from '@/common'
import { idsOf, namesOf, ouRequest, type SelectRow } from '@/select'
import { kept, type Scope } from '@/store'
import { saleTypeRequest } from './headerRows'
import { movesStock, type SaleKey, type SaleKind } from './kinds'

export interface ListedSale extends ListedBill {
  billCode: string
  createdTime: string
  customerName: string
  stockName: string
  status: number
  statusName: string
  qty: number
  orgTaxSettlementAmount: number
  currencyName?: string
  exrateValue?: number
}

interface Query extends Record<string, unknown> {
  SaleOuId: number[]
  CustomerId: number[]
  StockOuId: number[]
  BillDateStart: Date | ''
  BillDateEnd: Date | ''
}

const texts = (names: string) => Object.fromEntries(names.split(' ').map((name) => [name, '']))

/** The query fields of each kind, beside those that all have. */
const queryFieldsByKind: Record<SaleKey, object> = {
  soldOrder: {
    ...texts('StatusName SaleTypeId SaleTypeName DeliveryDateStart DeliveryDateEnd ThemeId'),
    FinanceOuId: [],
    ThemeIds: [],
    IsQueryTheme: true,
    IsSaleRtoSelectQuery: true,
  },
  soldShipment: { ...texts('StatusName ThemeId'), ThemeIds: [], TaxComputationModeId: 0 },
  soldOutStock: { ...texts('StatusName ManualCode'), FinanceOuId: [] },
  salesReturnOrder: { ...texts('StatusName StatusTValue SaleTypeId ManualCode'), FinanceOuId: [] },
  soldReturnInStock: { ...texts('StatusName StatusTValue SaleTypeId SaleTypeName ManualCode'), FinanceOuId: [] },
  saleSoChange: { ...texts('SbillNo'), FinanceOuId: [] },
}

const query = ({ pageKey, routeName = pageKey }: SaleKind, { ouId, ouName }: Scope): Query => ({
  RouteName: routeName,
  SaleOuId: [ouId],
  SaleOuName: ouName,
  StockOuId: [ouId],
  StockOuName: ouName,
  CustomerId: [],
  CustomerName: '',
  StockId: [],
  StockName: '',
  CreatedBy: [],
  BillDateStart: TIMEZONE_TRANS(-6) as Date,
  BillDateEnd: TIMEZONE_TRANS(1) as Date,
  BillCode: '',
  Status: [],
  CheckTimeStart: '',
  CheckTimeEnd: '',
  Ids: [],
  IsQueryTotal: true,
  ...queryFieldsByKind[pageKey],
})

const tab = (text: Text, BusinessStatus: unknown) => ({ text, fields: { BusinessStatus } })
/** The first tab also offers the states of its bills. */
const states = Object.entries(seals.invSeal).map(([status, { languageKey, name }]) => ({
  text: [languageKey, name] as Text,
  fields: { Status: [Number(status)] },
}))
const withStates = ([first, ...others]: ReturnType<typeof tab>[], offered = states) => [
  { ...first, parts: [{ text: ['all', '全部'] as Text, fields: {} }, ...offered] },
  ...others,
]
const defaultTabs = [tab(['NotGenerated', '未生成'], 1), tab(['Generated', '已生成'], 2), tab(['all', '全部'], 0)]
const tabs: Partial<Record<SaleKey, ReturnType<typeof tab>[]>> = {
  soldOrder: [
    tab(['notOutbound', '未出库'], 1),
    tab(['partialDelivery', '部分出库'], 2),
    tab(['allOutOfStock', '全部出库'], 3),
    tab(['all', '全部'], 0),
  ],
  saleSoChange: [
    tab(['onTakeEffect', '未生效'], [0, 1, 2, 3]),
    tab(['alreadyTakeEffect', '已生效'], [4]),
    tab(['invalids', '已作废'], [5]),
    tab(['all', '全部'], []),
  ],
}

const dates = (label: Text, name: string): Filter<Query> => ({
  kind: 'dates',
  label,
  from: `${name}Start`,
  to: `${name}End`,
})

function filters(kind: SaleKind): Filter<Query>[] {
  const { pageKey } = kind
  const isShops = ({ scope }: ListContext) => scope.isStore && movesStock(kind)
  const isTheirs = (context: ListContext) => isShops(context) || context.scope.isCustomer
  return [
    dates(['BillDate', '开单日期'], 'BillDate'),
    dates(['AuditTime', '审核时间'], 'CheckTime'),
    ...kind.listDates.map((row) => dates(...row)),
    {
      kind: 'pick',
      key: 'saleOu',
      label: ['SalesOrganization', '销售组织'],
      ids: 'SaleOuId',
      names: 'SaleOuName',
      isLocked: isTheirs,
      request: () => ouRequest('saleOu', { multiple: true, params: { FilterStatus: true } }),
      take: (rows) => ({
        SaleOuId: idsOf(rows),
        SaleOuName: namesOf(rows, 'ouName'),
        CustomerId: [],
        CustomerName: '',
        FinanceOuId: [],
      }),
    },
    {
      kind: 'pick',
      key: 'customer',
      label: ['Client', '客户'],
      ids: 'CustomerId',
      names: 'CustomerName',
      isLocked: ({ scope }) => scope.isCustomer,
      request: ({ SaleOuId }) => ({
        key: 'customer',
        control: 'contact',
        multiple: true,
        params: { ouId: SaleOuId, url: pageKey, status: 1 },
      }),
      take: (rows) => ({ CustomerId: idsOf(rows), CustomerName: namesOf(rows, 'contactName') }),
    },
    {
      kind: 'pick',
      key: 'stockOu',
      label: ['stockOuName', '库存组织'],
      ids: 'StockOuId',
      names: 'StockOuName',
      isLocked: isTheirs,
      request: () => ouRequest('stockOu', { multiple: true, params: { FilterStatus: true } }),
      take: (rows) => ({ StockOuId: idsOf(rows), StockOuName: namesOf(rows, 'ouName'), StockId: [], StockName: '' }),
    },
    {
      kind: 'pick',
      key: 'stock',
      label: ['warehouse', '仓库'],
      ids: 'StockId',
      names: 'StockName',
      isLocked: isShops,
      request: ({ StockOuId }) => ({
        key: 'stock',
        control: 'stock',
        multiple: true,
        params: { routeName: pageKey, ouIdList: StockOuId },
      }),
      take: (rows) => ({ StockId: idsOf(rows), StockName: namesOf(rows, 'stockName') }),
    },
    ...(kind.fields.includes('saleTypeId')
      ? [
          {
            kind: 'pick' as const,
            key: 'saleType',
            label: ['saleTypeName', '销售类型'] as Text,
            ids: 'SaleTypeId',
            names: 'SaleTypeName',
            request: () => ({ ...saleTypeRequest(), key: 'saleType' }),
            take: ([row]: SelectRow[]) => ({ SaleTypeId: row.itemValue, SaleTypeName: row.itemName }),
          },
        ]
      : []),
  ]
}

/** The query for bills that another page has named, whatever their day, organisation or customer. */
const onlyThese = (Ids: string[]) => ({
  SaleOuId: [],
  SaleOuName: '',
  StockOuId: [],
  StockOuName: '',
  CustomerId: [],
  StockId: [],
  CreatedBy: [],
  BillDateStart: '' as const,
  BillDateEnd: '' as const,
  BillCode: '',
  Status: [],
  CheckTimeStart: '',
  CheckTimeEnd: '',
  ThemeId: '',
  ThemeIds: [],
  Ids,
  IsQueryTotal: true,
  TaxComputationModeId: 0,
})

export function saleList(kind: SaleKind): BillListKind<Query, ListedSale> {
  const { pageKey, service, api, pages, type } = kind
  const tabsHere = tabs[pageKey] ?? defaultTabs
  const source = {
    text: ['addFromSource', '从来源单新增'] as Text,
    address: `pages/WholesaleApp/selectSource/selectSource?type=${type}`,
    isList: true,
  }
  /** Sets filters that users of a customer or a shop can't remove. */
  const restrict = (asked: Query, { isCustomer, shop }: Scope) =>
    Object.assign(asked, {
      ...(isCustomer && {
        CustomerId: [kept.ContactDetail.get()?.id],
        CustomerName: kept.ContactDetail.get()?.contactName,
      }),
      ...(shop && movesStock(kind) && { StockId: [shop.stockId], StockName: shop.stockName }),
    })
  const blank = { text: ['addBill', '手工新增'] as Text, address: `${pages.detail}?id=0` }
  return {
    pageKey,
    service,
    texts: 'soldOrderApp',
    url: `${api}/GetList`,
    pageSize: 25,
    query: (scope) => query(kind, scope),
    isOfStock: movesStock(kind),
    presets: (asked, { scope }) => restrict(asked, scope),
    several: (ids, { scope }) =>
      restrict(
        { ...query(kind, scope), ...onlyThese(ids), ...tabsHere.at(-1)!.fields },
        // Goods that a shop has ordered may have left another warehouse.
        { ...scope, shop: undefined },
      ),
    // Change orders that are not in effect yet can't have the later states.
    tabs: withStates(tabsHere, pageKey === 'saleSoChange' ? states.slice(0, 4) : states),
    firstTab: tabsHere.length - 1,
    search: [{ field: 'BillCode', text: ['BillCode', '单号'] }],
    filters: filters(kind),
    // A shipment is made from orders: there is no empty new one to open.
    detail: (id) => (id || !kind.onlyOrdered ? `${pages.detail}?id=${id}` : ''),
    add: {
      // Bills that move the stock need an open month.
      gates: movesStock(kind) ? [CHECK_MONTH_BALANCE] : [],
      ways: () => [...(kind.sources ? [source] : []), ...(kind.onlyOrdered ? [] : [blank])],
    },
  }
}
