/**
 * What no contract names yet. The sandbox answers these calls; with a real back end they have to be agreed on.
 */
export const assumed = {
  /** Of the chain's data warehouse: what shops sold in a time and a year before, by shop, series and goods; with `IsPenetrate` the brands of a series. */
  retailInquiry: 'query/retailInquiry',
  /** Asks the list of shops for those that sell online. */
  onlineShops: { dataSourceType: 1 },
  /** Of the inventory report service: what moved the goods of a warehouse, with `qty` in both of its balances. */
  stockLedger: 'InvAccountsChartManagement/Query',
  /** Of the wholesale service: what was ordered, by who answers for an area, by customer, by goods, and the orders of some goods. */
  trackedManagers: 'GetSummaryList',
  trackedCustomers: 'GetCustomerList',
  trackedGoods: 'GetGoodsList',
  trackedOrders: 'GetOrderList',
  /** Of the retail service: what shops pay for goods, and what they sold without having it. */
  supplyPrices: 'SupplyPrice/GetAll',
  backorders: 'SdPosBackorder/GetAll',
  /** Of the company's report service: the shops whose goods have cost more than an amount, those by what each clerk sells, and the members of a time. */
  shopsOfValue: 'BossExclusivePlateManagement/PhysicalShopDataDetails',
  effectsOfShops: 'BossExclusivePlateManagement/SearchHumanEffectDetails',
  membersOfCard: 'BossExclusivePlateManagement/SearchMemberDetails',
  /** The dictionary of what points can be exchanged for. */
  exchangeTypes: 'CRM_ExchangeType',
} as const

/** What was sold, and at the same time of last year. */
export interface Compared {
  actualPayamount?: number
  yoyActualPayamount?: number
}
export interface RetailInquiryAnswer {
  summary?: Compared
  shops?: (Compared & { shopName: string })[]
  series?: (Compared & { seriesId: number; seriesName: string })[]
  products?: { productName: string; qty: number; actualPayamount: number }[]
  brands?: (Compared & { brandName: string })[]
}
