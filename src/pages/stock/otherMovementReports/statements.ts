import type { Text } from '@/api'
import type { ChosenDays, ListKind, Span } from '@/lists'
import { ouRequest, stockRequest } from '@/select'

interface Kind {
  title: Text
  method: string
  /** The query fields in which the two statements differ. */
  queryFields: { RouteName: string; billTypeid: number[]; isSku?: false }
}

/** Which way the goods of a statement went. */
export const directions: Record<'in' | 'out', Kind> = {
  in: {
    title: ['inStatement', '入库统计'],
    method: 'InvInReportManagement',
    queryFields: { RouteName: 'receiptQueryReport', billTypeid: [1, 2, 3, 4, 5], isSku: false },
  },
  out: {
    title: ['outStatement', '出库统计'],
    method: 'InvOutReportManagement',
    queryFields: { RouteName: 'issueQueryReport', billTypeid: [1, 2, 3, 4, 5, 6] },
  },
}

export interface StatementRow {
  id: number
  billCode: string
  billTypeName?: string
  stockName?: string
  effectiveTime?: string
  createdTime?: string
  qty: number
  payAmount: number
}

export interface Totals {
  billCount?: number
  qty?: number
  payAmount?: number
}
interface Reply {
  pagedResultDtoList: { items: StatementRow[]; totalCount: number }
  totalDto?: Totals
}
interface Query {
  ouId: number[]
  ouName: string
  stockId: number[]
  stockName: string
  billCode: string
  productCode: string
  effectiveTimeStart?: Date
  effectiveTimeEnd?: Date
}

const toSecond = (date: Date) => new Date(new Date(date).setMilliseconds(0))

/** The service counts days to the second, and some of them up to this moment. */
export function effectiveTimes(
  [from, to]: Span,
  chosen: ChosenDays,
  now: Date,
): Pick<Query, 'effectiveTimeStart' | 'effectiveTimeEnd'> {
  if (chosen === 'today') return { effectiveTimeStart: from, effectiveTimeEnd: now }
  if (chosen === 'last30days')
    return { effectiveTimeStart: new Date(now.getTime() - 30 * 86_400_000), effectiveTimeEnd: now }
  return {
    effectiveTimeStart: chosen === 'last7days' ? new Date(from.getTime() - 1000) : from,
    effectiveTimeEnd: toSecond(to),
  }
}

/** The bills that have moved the stock of one warehouse. */
export const statement = ({ method, queryFields }: Kind): ListKind<Query, StatementRow, Totals, Reply> => ({
  texts: 'Report',
  service: 'invrePort',
  url: `${method}/QueryByBill`,
  pageFields: ['skipCount', 'maxResultCount'],
  pageSize: 50,
  isOfStock: true,
  query: ({ ouId, ouName, shop }) => ({
    ouId: [ouId],
    ouName,
    stockId: shop ? [shop.stockId!] : [],
    stockName: shop?.stockName ?? '',
    billCode: '',
    productCode: '',
  }),
  sentFields: (query) => ({ moduleId: 0, ...queryFields, ...query, isBillCount: true, sorting: '' }),
  needs: ({ stockId }) => (stockId?.length ? undefined : ['warehouse', '仓库']),
  rows({ pagedResultDtoList, totalDto }) {
    return { ...pagedResultDtoList, totals: totalDto ?? {} }
  },
  idOf: ({ billCode }) => billCode,
  empty: ['noMovements', '这段时间没有单据'],
  end: ['InTheEnd', '到底了'],
  period: {
    offers: [
      ['today', ['toDay', '今天']],
      ['yesterday', ['YesterDays', '昨天']],
      ['last7days', ['PlaceholderAndDays', '{0}天', 7]],
      ['last30days', ['PlaceholderAndDays', '{0}天', 30]],
    ],
    first: 'today',
    fields: effectiveTimes,
  },
  filters: [
    {
      kind: 'pick',
      key: 'outOu',
      label: ['Ou', '组织'],
      ids: 'ouId',
      names: 'ouName',
      required: true,
      isLocked: ({ scope }) => scope.isStore || scope.isCustomer,
      request: () => ouRequest('outOu'),
      take: ([{ id, ouName }]) => ({ ouId: [Number(id)], ouName: String(ouName), stockId: [], stockName: '' }),
    },
    {
      kind: 'pick',
      key: 'outStock',
      label: ['warehouse', '仓库'],
      ids: 'stockId',
      names: 'stockName',
      required: true,
      isLocked: ({ scope }) => scope.isStore,
      request: ({ ouId }) =>
        stockRequest(
          'outStock',
          { RouteName: queryFields.RouteName, OuIdList: ouId, containOoss: 1 },
          { contactControl: true },
        ),
      take: ([{ id, stockName }]) => ({ stockId: [Number(id)], stockName: String(stockName) }),
    },
    { kind: 'text', label: ['BillCode', '单号'], field: 'billCode' },
    { kind: 'text', label: ['ProductCode', '商品编码'], field: 'productCode' },
  ],
  check: ({ stockId }, t) => (stockId.length ? undefined : t('Warehouse_cant_be_empty', '仓库不能为空!')),
})
