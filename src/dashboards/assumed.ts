/**
 * Calls that no contract names yet. The sandbox answers them with these fields; with the chain's own services they have to be
 * agreed on. The same holds for a manager's `shop/performance`, which answers like an employee's, with growth and shares in
 * place of ranks. The menu's codes for 业务员看板 and 省区经理看板 are guesses, too: `salesMan` and `salesManProvinceManager`, in
 * `pages/chainHome/organisation/routes.ts`. With other codes the menu doesn't open these dashboards.
 */
import type { RoleType } from './role/kinds'

/** A home page that the chain has given to a user. */
export interface HomePage {
  name: string
  moduleCode?: string
  /** The role. If it is missing, it follows from the module. */
  roleType?: RoleType
  children?: HomePage[] | null
  banners?: Banner[]
}
export interface Banner {
  bannerId: number
  /** The path of the picture. */
  content: string
  /** The web page that it opens. */
  url?: string
}

/** Each area of the summary has its id and the number of organisations with low figures, beside its name and its two thresholds. */
export interface LowArea {
  opAreaId?: number
  areaName: string
  lowQty?: number | null
  lowNum?: number | null
  lowMilkCount?: number | null
  lowNewcustomerCount?: number | null
}

/** The open tasks of an area: the group's three lists. */
export interface PendingArea {
  areaName: string
  notConfirmCount?: number | null
  billCount?: number | null
  remainnatamount?: number | null
}

/** The open tasks of one customer with one organisation: the answer with `isDtl`. */
export interface PendingOfCustomer extends Omit<PendingArea, 'areaName'> {
  customerId: number
  contactName: string
  ouId: number
  ouName: string
}

/** A customer's account with one organisation. */
export interface AccountRow {
  ouId: number
  ouName: string
  custId?: number
  ymonth?: string
  availableAmount?: number | null
  couponAmount?: number | null
}
export interface CustomerAccount {
  account?: AccountRow[]
  temporary?: { ouId: number; remainnatamount?: number | null }[]
  confirm?: { ouId: number; billCount?: number | null }[]
  amount?: Pick<AccountRow, 'availableAmount' | 'couponAmount'>
}

/** This year's rent, in 万元, and its share of sales. */
export interface Cost {
  rentCost?: number | null
  rentProportion?: number | null
}

/** A key figure of the shops. */
export interface HealthCard {
  title: string
  centerdata?: number | null
  unit: string
  bottomLeftData: string
  bottomRightNum?: number | null
  /** Explains the figure. */
  explanation?: string
  /** The page that a tap opens. */
  jumpUrl?: string
}

/** An organisation with a low share. Its province isn't agreed on: without it the column is empty. */
export interface LowRow {
  ouId: number
  ouName: string
  areaName?: string
  coreMilkQty?: number | null
  coreMilkProportion?: number | null
  coreMilkNum?: number | null
  coreMilkNumProportion?: number | null
}

/** The core goods that a clerk or a shop has sold, in pieces, and how many of the buyers are new. Missing figures are shown as "-". */
export interface SoldMilk {
  productName?: string
  todayQty?: number | null
  monthQty?: number | null
  yearQty?: number | null
  newcustomerQty?: number | null
}

export const assumed = {
  /** The numbers of these dashboards among the chain's functions. The page's foot uses them to name a contact. */
  functions: {
    group: 'FN20240209',
    region: 'FN20240210',
    salesperson: 'FN20240211',
    employee: 'FN20240212',
    manager: 'FN20240213',
  },
  /** Paths below each role's part of the warehouse. An empty `opAreaId` of its low-yield lists means all areas. */
  campaigns: 'legionEnrol',
  health: 'shopHealth',
  /** Called with `type` (1 to 6), `isSort`, `searchKey` and `OuIds`; the total is the last row. */
  details: 'businessDetails',
} as const
