/**
 * What no contract names yet. The sandbox answers these calls with these fields; with the chain's own services they have to
 * be agreed on. So does a manager's `shop/performance`, which answers as that of an employee, with growth and parts in place of places.
 */
import type { RoleType } from './role/kinds'

/** A home that the chain has given a user. */
export interface HomePage {
  name: string
  moduleCode?: string
  /** Where it doesn't say, it follows from the module. */
  roleType?: RoleType
  children?: HomePage[] | null
  banners?: Banner[]
}
export interface Banner {
  bannerId: number
  /** Its picture. */
  content: string
  /** The web page that it opens. */
  url?: string
}

/** Beside its name and its two thresholds, an area of the low-yield summary says which it is and how many organisations are low. */
export interface LowArea {
  opAreaId?: number
  areaName: string
  lowQty?: number | null
  lowNum?: number | null
  lowMilkCount?: number | null
  lowNewcustomerCount?: number | null
}

/** What is pending in an area: the group's three lists. */
export interface PendingArea {
  areaName: string
  notConfirmCount?: number | null
  billCount?: number | null
  remainnatamount?: number | null
}

/** The same with `isDtl`: what one customer has with one organisation. */
export interface PendingOfCustomer extends Omit<PendingArea, 'areaName'> {
  customerId: number
  contactName: string
  ouId: number
  ouName: string
}

/** What a customer has with one organisation. */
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

/** Rent of this year, in 万元, and its part of sales. */
export interface Cost {
  rentCost?: number | null
  rentProportion?: number | null
}

/** A card of the shops' health. */
export interface HealthCard {
  title: string
  centerdata?: number | null
  unit: string
  bottomLeftData: string
  bottomRightNum?: number | null
  /** Said when somebody asks what it is. */
  explanation?: string
  /** What a tap opens. */
  jumpUrl?: string
}

/** An organisation whose share is low. Its province is a guess: without it the column is empty. */
export interface LowRow {
  ouId: number
  ouName: string
  areaName?: string
  coreMilkQty?: number | null
  coreMilkProportion?: number | null
  coreMilkNum?: number | null
  coreMilkNumProportion?: number | null
}

/** The core goods that a clerk or a shop has sold, in pieces, and how many of their buyers are new. What doesn't come shows as "-". */
export interface SoldMilk {
  productName?: string
  todayQty?: number | null
  monthQty?: number | null
  yearQty?: number | null
  newcustomerQty?: number | null
}

export const assumed = {
  /** The numbers of these dashboards among the chain's functions, by which their foot says whom to ask. */
  functions: {
    group: 'FN20240209',
    region: 'FN20240210',
    salesperson: 'FN20240211',
    employee: 'FN20240212',
    manager: 'FN20240213',
  },
  /** Below each role's part of the warehouse. */
  campaigns: 'legionEnrol',
  health: 'shopHealth',
  /** Asked with `type` (1 to 6), `isSort`, `searchKey` and `OuIds`; the sum of all stands last. */
  details: 'businessDetails',
} as const
