import type { Text, Translate } from '@/api'
import { patch } from '@/common'
import type { ListKind, PickFilter } from '@/lists'
import { toast } from '@/platform'
import { askReport } from '@/reports/question'
import { asker } from '@/reports/whose'
import { ouRequest, stockRequest } from '@/select'

export const routeName = 'onlyCode'

export interface CodeRow {
  id: number
  ouId: number
  productUniqueCode: string
  inventoryStatus: number
  barCode: string
  productName: string
  productCode: string
  spec?: string
  ouName: string
  stockName: string
  sBillNo?: string
}
interface Query {
  RouteName: string
  productUniqueCode: string
  skuCode: string
  barCode: string
  productCode: string
  sBillNo: string
  ouIds: number[]
  ouName: string
  stockIds: number[]
  stockName: string
  inventoryStatus: number
  inventoryStatusName: string
  [field: string]: unknown
}

/** Where a piece can be, in the colour of its state. */
export const statuses: Record<number, { text: Text; color: 'orange' | 'green' | 'grey' | 'blue' }> = {
  1: { text: ['toBeInStock', '待入仓'], color: 'orange' },
  2: { text: ['inStock', '在仓'], color: 'green' },
  3: { text: ['outStock', '出仓'], color: 'grey' },
  4: { text: ['InTransit', '调拨在途'], color: 'blue' },
}
export const statusName = (status: number, t: Translate) => (statuses[status] ? t(...statuses[status].text) : '')

/** A warehouse of one organisation, or of several. */
export const warehouseRequest = (key: string, ous: { OuId: number | ''; OuIdList: number[] | '' }) =>
  stockRequest(
    key,
    { RouteName: routeName, ...ous, containOoss: 1, SearchKey: '', wmsEnabled: false, isThirdPartyLogistics: false },
    { contactControl: true },
  )

const places: PickFilter<Query>[] = [
  {
    kind: 'pick',
    key: 'ou',
    label: ['Ou', '组织'],
    ids: 'ouIds',
    names: 'ouName',
    isLocked: ({ scope }) => scope.isStore || asker().isCustomer,
    request: () => ouRequest('ou', { multiple: true }),
    take: (rows) => ({
      ouIds: rows.map(({ id }) => Number(id)),
      ouName: rows.map(({ ouName }) => ouName).join(),
      stockIds: [],
      stockName: '',
    }),
  },
  {
    kind: 'pick',
    key: 'stock',
    label: ['warehouse', '仓库'],
    ids: 'stockIds',
    names: 'stockName',
    isLocked: ({ scope }) => scope.isStore,
    request: ({ ouIds }, { t }) =>
      ouIds.length
        ? { ...warehouseRequest('stock', { OuId: '', OuIdList: ouIds }), multiple: true }
        : void toast(t('checkOus', '请先选择业务组织!')),
    take: (rows) => ({
      stockIds: rows.map(({ id }) => Number(id)),
      stockName: rows.map(({ stockName }) => stockName).join(),
    }),
  },
]

/** The records of goods of which each piece has a code of its own. */
export const codes: ListKind<Query, CodeRow> = {
  pageKey: routeName,
  texts: 'Report',
  pageFields: ['skipCount', 'maxResultCount'],
  pageSize: 25,
  ask: (body, { signal }) =>
    askReport('basicPort', 'UniqueCodeManager/GetAll', body, { signal, lock: { stock: ['stockIds'] } }),
  query: () => ({
    RouteName: routeName,
    productUniqueCode: '',
    skuCode: '',
    barCode: '',
    productCode: '',
    sBillNo: '',
    ouIds: [],
    ouName: '',
    stockIds: [],
    stockName: '',
    inventoryStatus: 0,
    inventoryStatusName: '',
  }),
  presets(query, { scope }) {
    if (scope.isStore || asker().isCustomer) patch(query, { ouIds: [scope.ouId], ouName: scope.ouName })
    if (scope.shop) Object.assign(query, { stockIds: [scope.shop.stockId], stockName: scope.shop.stockName })
  },
  sentFields: (query) => ({ ...query, inventoryStatusName: statuses[query.inventoryStatus ?? 0]?.text[1] ?? '' }),
  search: [
    { field: 'productUniqueCode', text: ['onlyCode', '唯一码'] },
    { field: 'barCode', text: ['BarCode', '条码'] },
    { field: 'productCode', text: ['ProductCode', '商品编码'] },
    { field: 'skuCode', text: ['skuCode', 'SKU编码'] },
    { field: 'sBillNo', text: ['socurceBillNo', '来源单号'] },
  ],
  filters: [
    ...places,
    {
      kind: 'choice',
      label: ['inventoryStatus', '库存状态'],
      field: 'inventoryStatus',
      options: [
        { value: 0, text: ['all', '全部'] },
        ...Object.entries(statuses).map(([value, { text }]) => ({ value: Number(value), text })),
      ],
    },
  ],
}
