import type { Text } from '@/api'
import { patch } from '@/common'
import type { ListKind, PickFilter } from '@/lists'
import { askReport, assumed } from '@/reports/question'
import { goodsFilters, type GoodsQuery } from '@/reports/search'
import { asker } from '@/reports/whose'
import { ouRequest, stockRequest } from '@/select'

interface Query extends Partial<GoodsQuery> {
  RouteName: string
  ouId: number
  ouName: string
  stockId: number
  stockName: string
  timeStart?: Date
  timeEnd?: Date
  billCode: string
  productCode: string
  batchNo: string
  goodCondition: string
  skuCode: string
  /** 1 shows the batch of single sizes. */
  isBatchNo: number
  /** How much a row says of its goods: nothing, their name, or the single size. */
  filter: number
  qty: number
  sorting: string
}

export interface LedgerRow {
  billCode: string
  checkTime: string
  barcode?: string | null
  productCode?: string | null
  productName?: string | null
  batchNo?: string | null
  manualCode?: string | null
  /** Negative for goods that left the warehouse. */
  qty: number
  sourceObjectName?: string | null
  /** The stock after this bill. */
  balance: number
  billTypeName: string
}
export interface Balances {
  begin?: number
  end?: number
}
interface Reply {
  pagedResultDtoList?: { items?: LedgerRow[] | null; totalCount: number }
  beginBalance?: { qty?: number } | null
  endBalance?: { qty?: number } | null
}

const routeName = 'invAccountsChart'
const warehouse: Text = ['warehouse', '仓库']

/** Which warehouses each tab offers. */
export const tabs: { text: Text; stockTypeId: number }[] = [
  { text: ['allWarehouses', '全部仓库'], stockTypeId: -1 },
  { text: ['shopWarehouses', '店铺仓'], stockTypeId: 1 },
  { text: ['centralWarehouses', '总仓'], stockTypeId: 0 },
]

/** The bills that moved the goods of a warehouse, with its stock before and after. `stockTypeId` is that of the chosen tab. */
export function stockLedger(stockTypeId: () => number): ListKind<Query, LedgerRow, Balances, Reply> {
  const places: PickFilter<Query>[] = [
    {
      kind: 'pick',
      key: 'ou',
      label: ['Ou', '组织'],
      ids: 'ouId',
      names: 'ouName',
      required: true,
      isLocked: ({ scope }) => scope.isStore || asker().isCustomer,
      request: () => ouRequest('ou'),
      take: ([{ id, ouName }]) => ({ ouId: Number(id), ouName: String(ouName), stockId: 0, stockName: '' }),
    },
    {
      kind: 'pick',
      key: 'stock',
      label: warehouse,
      ids: 'stockId',
      names: 'stockName',
      required: true,
      isLocked: ({ scope }) => scope.isStore,
      request: ({ ouId }) =>
        stockRequest(
          'stock',
          { RouteName: routeName, OuIdList: [ouId], ContainOoss: 0, SearchKey: '', stockTypeId: stockTypeId() },
          { contactControl: true },
        ),
      take: ([{ id, stockName }]) => ({ stockId: Number(id), stockName: String(stockName) }),
    },
  ]
  return {
    texts: 'Report',
    pageFields: ['skipCount', 'maxResultCount'],
    pageSize: 200,
    ask: (body, { signal }) =>
      askReport('invrePort', assumed.stockLedger, body, { signal, lock: { stock: ['stockId'] } }),
    query: ({ ouId, ouName }) => ({
      RouteName: routeName,
      ouId,
      ouName,
      stockId: 0,
      stockName: '',
      billCode: '',
      productCode: '',
      batchNo: '',
      goodCondition: '',
      skuCode: '',
      isBatchNo: 0,
      filter: 0,
      qty: 0,
      sorting: '',
    }),
    presets: (query, { scope }) =>
      scope.shop && patch(query, { stockId: scope.shop.stockId ?? 0, stockName: scope.shop.stockName ?? '' }),
    sentFields: ({ isBatchNo, filter, ...query }) => ({ ...query, isBatchNo: !!isBatchNo, filter: String(filter) }),
    rows({ pagedResultDtoList, beginBalance, endBalance }) {
      return {
        items: pagedResultDtoList?.items ?? [],
        totalCount: pagedResultDtoList?.totalCount,
        totals: { begin: beginBalance?.qty, end: endBalance?.qty },
      }
    },
    period: {
      offers: ['today', 'last7days', 'thisMonth', 'lastMonth'],
      first: 'last7days',
      custom: true,
      fields: ([timeStart, timeEnd]) => ({ timeStart, timeEnd }),
    },
    // A shop's user has one warehouse, so there are no tabs.
    tabs: asker().isStore ? [] : tabs.map(({ text }) => ({ text, fields: {} })),
    needs: ({ stockId }) => (stockId ? undefined : warehouse),
    check: ({ stockId }, t) => (stockId ? undefined : t('WarehouseRequire', '仓库必选')),
    search: [{ field: 'billCode', text: ['billNo', '单号'] }],
    filters: [
      ...places,
      {
        kind: 'choice',
        label: ['queryLevel', '显示'],
        field: 'filter',
        options: [
          { value: 0, text: ['byBill', '单据'] },
          { value: 1, text: ['goods', '商品'] },
          { value: 2, text: ['BarCode', '条码'] },
        ],
      },
      {
        kind: 'choice',
        label: ['batch', '批次'],
        field: 'isBatchNo',
        options: [
          { value: 0, text: ['hide', '不显示'] },
          { value: 1, text: ['show', '显示'] },
        ],
      },
      { kind: 'text', label: ['ProductCode', '商品编码'], field: 'productCode' },
      { kind: 'text', label: ['skuOrBarcode', 'SKU/条码'], field: 'skuCode' },
      { kind: 'text', label: ['batchNo', '批次号'], field: 'batchNo' },
      ...goodsFilters<Query>(routeName),
    ],
    empty: ['nothingMoved', '这段时间没有变动'],
  }
}
