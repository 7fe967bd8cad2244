import type { Text, Translate } from '@/api'
import { pageOfOu, type RoleType } from '@/dashboards'

type Figure = number | string | null
export interface AmountRow {
  ouId?: number
  ouName?: string
  areaName?: string
  contactName?: string
  brandName?: string
  /** Within a group: the name of the counted value. */
  pl?: string
  todayAmount?: Figure
  yoyTodayAmount?: Figure
  monthAmount?: Figure
  yoyMonthAmount?: Figure
  yearAmount?: Figure
  yoyYearAmount?: Figure
}

export interface DetailKind {
  title: Text
  /** The field with the name of a row, or of a group of rows. */
  name: 'ouName' | 'areaName' | 'contactName' | 'brandName'
  header: Text
  /** Cans and new customers, and their shares in place of growth. */
  isGrouped?: boolean
}

/** The views of the chain's business, and the values in each. */
export const dimensions: { title: Text; children: number[] }[] = [
  { title: ['province', '省区'], children: [1, 2] },
  { title: ['Client', '客户'], children: [3] },
  { title: ['Organization', '组织'], children: [4, 5, 6] },
]
export const kinds: Record<number, DetailKind> = {
  1: { title: ['retail', '零售'], name: 'areaName', header: ['province', '省区'] },
  2: { title: ['wholesale', '批发'], name: 'areaName', header: ['province', '省区'] },
  3: { title: ['wholesale', '批发'], name: 'contactName', header: ['Client', '客户'] },
  4: { title: ['retail', '零售'], name: 'ouName', header: ['Organization', '组织'] },
  5: { title: ['core', '核心'], name: 'ouName', header: ['Organization', '组织'], isGrouped: true },
  6: { title: ['coreBrands', '核心品牌'], name: 'brandName', header: ['brand', '品牌'], isGrouped: true },
}

type Field = 'todayAmount' | 'yoyTodayAmount' | 'monthAmount' | 'yoyMonthAmount' | 'yearAmount' | 'yoyYearAmount'
export const spans: [span: Text, amount: Field, change: Field][] = [
  [['onToDay', '今日'], 'todayAmount', 'yoyTodayAmount'],
  [['thisMonth', '本月'], 'monthAmount', 'yoyMonthAmount'],
  [['theYear', '本年'], 'yearAmount', 'yoyYearAmount'],
]

export interface Sorting {
  field: string
  order: 'asc' | 'desc'
  /** The parts of its name. */
  name: Text[]
  /** The row by which groups are sorted, such as "罐数". */
  kind?: string
}
export function nameOf({ name, order }: Sorting, t: Translate) {
  const title = name.map((text) => t(...text)).join('')
  return order === 'asc' ? t('sortedUp', '{0}-升序', title) : t('sortedDown', '{0}-降序', title)
}
const ordered = (rows: Omit<Sorting, 'order'>[]): Sorting[] =>
  rows.flatMap((row) => [
    { ...row, order: 'desc' as const },
    { ...row, order: 'asc' as const },
  ])
const amounts = ordered(
  spans.flatMap(([span, amount, change]) => [
    { field: amount, name: [span, ['ofAmounts', '金额']] },
    { field: change, name: [span, ['ofGrowth', '同比']] },
  ]),
)
/** The back end identifies the counted value by its Chinese name. */
const countedNames: Text[] = [
  ['cansCounted', '罐数'],
  ['newCounted', '新客'],
]
const counts = countedNames.flatMap((countedName) =>
  ordered(
    spans.flatMap(([span, amount, share]) => [
      { field: amount, name: [countedName, ['', '-'], span, ['ofCounts', '数']], kind: countedName[1] },
      { field: share, name: [countedName, ['', '-'], span, ['ofShares', '份额']], kind: countedName[1] },
    ]),
  ),
)
export const sortingsOf = (type: number) => (kinds[type].isGrouped ? counts : amounts)
/** Today's amounts, or this year's cans; the highest first. */
export const firstSorting = (type: number) =>
  sortingsOf(type).find(
    ({ field, order }) => order === 'desc' && field === (kinds[type].isGrouped ? 'yearAmount' : 'todayAmount'),
  )!

/** The page that a tap on an organisation opens, and the right that it needs. */
export const coreEntries = {
  salesman: { right: 'coreMilkAppSalesMan', address: (row: AmountRow) => pageOfOu('salesCoreMilkPowderFollowUp', row) },
  others: { right: 'isHaveMilk', address: (row: AmountRow) => pageOfOu('coreMilkPowderFollowUp', row, { role: 1 }) },
} as const
export const inquiryEntries = {
  salesman: {
    right: 'retailAnalysisSalesPerson',
    address: '/pages/Report/RetailInquiry/salesManRetailInquiry?isHomePage=1',
    handed: { formSalesMan: true },
  },
  others: {
    right: 'isHaveLinFenXi',
    address: '/pages/Report/RetailInquiry/RetailInquiry?isHomePage=1',
    handed: { goWho: 2, isHomePage: true },
  },
} as const
export const entryOf = (role?: RoleType) => (role === 'salesman' ? 'salesman' : 'others')
