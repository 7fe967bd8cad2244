import type { Text } from '@/api'
import { dateText, serverTime } from '@/common'
import type { Filter, ListKind } from '@/lists'
import { askReport, utcBounds, type SalesRow } from '@/reports/question'
import { asker, ownPlace, placeFilters, type PlaceQuery } from '@/reports/whose'

interface Query extends PlaceQuery {
  RouteName: string
  reportDimension: string
  sorting: string
  groupId?: number
  billDateType?: number
  billDateBegin: string | null
  billDateEnd: string | null
  mbCardCode?: string
  employeeId?: number[]
  year?: number
  months?: number[]
}

/** The ways to group the sales. The service knows them by their position here. */
export const dimensions: { text: Text; name?: keyof SalesRow }[] = [
  { text: ['BySummary', '按汇总'] },
  { text: ['setByOuId', '按业务组织'], name: 'ouName' },
  { text: ['ByBusinessArea', '按业务地区'], name: 'opAreaName' },
  { text: ['ByStoreName', '按店铺'], name: 'shopName' },
  { text: ['BySalesperson', '按营业员'], name: 'employeeName' },
]

const numbers = (first: number, count: number, step = 1) =>
  Array.from({ length: count }, (_, index) => first + index * step)
const thisYear = () => serverTime().getFullYear()
const months: Filter<Query>[] = [
  {
    kind: 'choice',
    label: ['Year', '年份'],
    field: 'year',
    // 0 is the present year, also when the app stays open into a new year.
    get options() {
      return numbers(thisYear(), 4, -1).map((year, ago) => ({
        value: ago && year,
        text: ['yearNumber', '{0}年', year] satisfies Text,
      }))
    },
  },
  {
    kind: 'choice',
    label: ['Month', '月份'],
    field: 'months',
    options: numbers(1, 12).map((value) => ({ value, text: ['monthNumber', '{0}月', value] })),
  },
]

interface Time extends Pick<ListKind<Query, SalesRow>, 'period' | 'afterReset'> {
  title: Text
  service: string
  method: string
  routeName: string
  initialFields: () => Partial<Query>
  filters?: Filter<Query>[]
  textOf: (row: SalesRow) => string
}
/** Two reports that differ only in their periods. */
const times = {
  day: {
    title: ['singleStoreDaySales', '单店日销售'],
    service: 'PosOrderDayManagement',
    method: 'GetShopDayPosOrderReport',
    routeName: 'singleStoreDaySales',
    initialFields: () => ({ groupId: 1, billDateType: 0 }),
    period: {
      offers: ['today', 'yesterday', 'thisWeek', 'thisMonth', 'lastMonth'],
      first: 'today',
      custom: true,
      fields(_days, chosen) {
        const [billDateBegin, billDateEnd] = utcBounds(chosen)
        return { billDateBegin, billDateEnd }
      },
    },
    textOf: ({ billDate }) => dateText(billDate ?? '', 'Y/m/d'),
  },
  month: {
    title: ['singleStoreMonthlySales', '单店月销售'],
    service: 'PosOrderMonthManagement',
    method: 'GetShopMonthPosOrderReport',
    routeName: 'singleStoreMonthlySales',
    filters: months,
    initialFields: () => ({ year: 0, months: [], mbCardCode: '', employeeId: [] }),
    // After a reset, office users choose the organisations again; shops and customers keep their own.
    afterReset: () => (asker().isStore || asker().isCustomer ? {} : { ouIds: [], ouName: '' }),
    textOf: ({ year, month }) => `${year}/${String(month).padStart(2, '0')}`,
  },
} satisfies Record<string, Time>
export type TimeName = keyof typeof times
export const timeOf = (name: TimeName): Time => times[name]

export function salesByTime(name: TimeName): ListKind<Query, SalesRow> {
  const { service, method, routeName, initialFields: firstFields, period, afterReset, filters = [] } = timeOf(name)
  return {
    texts: 'ReportQuery',
    pageFields: ['skipCount', 'maxResultCount'],
    period,
    afterReset,
    ask: (body, { signal }) =>
      askReport('retailreport', `${service}/${method}`, body, {
        signal,
        lock: { shop: 'shopIds', customer: 'customerId' },
      }),
    query: () => ({
      RouteName: routeName,
      ...ownPlace(),
      ...(asker().isCustomer && { customerId: asker().customerId }),
      billDateBegin: null,
      billDateEnd: null,
      sorting: '',
      reportDimension: '0',
      ...firstFields(),
    }),
    sentFields: ({ year, ...query }) => ({ ...query, ...(year !== undefined && { year: String(year || thisYear()) }) }),
    tabs: dimensions.map(({ text }, index) => ({ text, fields: { reportDimension: String(index) } })),
    filters: [...filters, ...placeFilters<Query>({ routeName })],
    empty: ['noSales', '这段时间没有销售'],
  }
}
