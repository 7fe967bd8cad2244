import type { Text } from '@/api'

/** The role in which a user looks at the chain. */
export type RoleType = 'company' | 'manager' | 'salesman'

export interface RoleKind {
  /** The part of the data warehouse that answers. */
  family: 'groupPage' | 'managerPage' | 'salesmanPageNew'
  /** Where its thresholds are stored. */
  thresholds: string
  /** The end of the addresses of the chain's own pages behind the four figures. */
  pages: '' | 'RegionalManager' | 'Salesperson'
  /** The user's own shops, not the role, decide whose contribution is shown. */
  hasPlainContribution?: boolean
  /** Services and open tasks come as totals. */
  isOfSalesman?: boolean
}

export const roleKinds = {
  group: { family: 'groupPage', thresholds: 'managerHomePage/update_proportion', pages: '' },
  region: {
    family: 'managerPage',
    thresholds: 'managerPage/updateProportion',
    pages: 'RegionalManager',
    hasPlainContribution: true,
  },
  salesperson: {
    family: 'salesmanPageNew',
    thresholds: 'managerHomePage/update_proportion',
    pages: 'Salesperson',
    isOfSalesman: true,
  },
} satisfies Record<string, RoleKind>

/** The part of the warehouse that lists organisations with low figures for a role. */
export const familyOf: Record<RoleType, RoleKind['family']> = {
  company: 'groupPage',
  manager: 'managerPage',
  salesman: 'salesmanPageNew',
}

/** The four figures, and the field of each. The last two are compared with all goods and all new customers. */
interface Headline {
  key: 'sale' | 'sale_so' | 'core_milk_qty' | 'newcustomer_core_milk_num'
  title: Text
  page: string
  isShare?: boolean
}
export const headlines: Headline[] = [
  { key: 'sale', title: ['retailWan', '零售（万）'], page: 'retailData' },
  { key: 'sale_so', title: ['wholesaleWan', '批发（万）'], page: 'wholesaleData' },
  { key: 'core_milk_qty', title: ['coreCansUnit', '核心罐数（罐）'], page: 'coreData', isShare: true },
  { key: 'newcustomer_core_milk_num', title: ['coreNewUnit', '核心新客（人）'], page: 'coreData', isShare: true },
]

type Figure = number | string | null
export interface ThreeFigures {
  todayAmount?: Figure
  yoyTodayAmount?: Figure
  monthAmount?: Figure
  yoyMonthAmount?: Figure
  yearAmount?: Figure
  yoyYearAmount?: Figure
}
export type Headlines = Partial<Record<Headline['key'], ThreeFigures>>

/** Retail figures that salespeople don't see. */
export const withoutTotals = (figures: ThreeFigures = {}): ThreeFigures => ({
  ...figures,
  monthAmount: null,
  yoyMonthAmount: null,
  yearAmount: null,
  yoyYearAmount: null,
})
