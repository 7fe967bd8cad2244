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
  title: string
  /** The field with the name of a row, or of a group of rows. */
  name: 'ouName' | 'areaName' | 'contactName' | 'brandName'
  header: string
  /** Cans and new customers, and their shares in place of growth. */
  isGrouped?: boolean
}

/** The views of the chain's business, and the values in each. */
export const dimensions = [
  { title: '省区', children: [1, 2] },
  { title: '客户', children: [3] },
  { title: '组织', children: [4, 5, 6] },
]
export const kinds: Record<number, DetailKind> = {
  1: { title: '零售', name: 'areaName', header: '省区' },
  2: { title: '批发', name: 'areaName', header: '省区' },
  3: { title: '批发', name: 'contactName', header: '客户' },
  4: { title: '零售', name: 'ouName', header: '组织' },
  5: { title: '核心', name: 'ouName', header: '组织', isGrouped: true },
  6: { title: '核心品牌', name: 'brandName', header: '品牌', isGrouped: true },
}

export const spans = [
  ['今日', 'todayAmount', 'yoyTodayAmount'],
  ['本月', 'monthAmount', 'yoyMonthAmount'],
  ['本年', 'yearAmount', 'yoyYearAmount'],
] as const

export interface Sorting {
  field: string
  order: 'asc' | 'desc'
  name: string
  /** What a group is sorted by. */
  kind?: string
}
const ordered = (rows: { field: string; name: string; kind?: string }[]): Sorting[] =>
  rows.flatMap((row) => [
    { ...row, order: 'desc' as const, name: `${row.name}-降序` },
    { ...row, order: 'asc' as const, name: `${row.name}-升序` },
  ])
const amounts = ordered(
  spans.flatMap(([span, amount, change]) => [
    { field: amount, name: `${span}金额` },
    { field: change, name: `${span}同比` },
  ]),
)
const counts = ['罐数', '新客'].flatMap((kind) =>
  ordered(
    spans.flatMap(([span, amount, share]) => [
      { field: amount, name: `${kind}-${span}数`, kind },
      { field: share, name: `${kind}-${span}份额`, kind },
    ]),
  ),
)
export const sortingsOf = (type: number) => (kinds[type].isGrouped ? counts : amounts)
/** Today's amounts, or this year's cans; the highest first. */
export const firstSorting = (type: number) =>
  sortingsOf(type).find(
    ({ field, order }) => order === 'desc' && field === (kinds[type].isGrouped ? 'yearAmount' : 'todayAmount'),
  )!

/** What a tap on an organisation opens, and the right that it needs. */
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
