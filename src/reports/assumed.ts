/**
 * What no contract names yet. The sandbox answers these calls; with a real back end they have to be agreed on.
 */
export const assumed = {
  /** Of the chain's data warehouse: what shops sold in a time and a year before, by shop, series and goods; with `IsPenetrate` the brands of a series. */
  retailInquiry: 'query/retailInquiry',
  /** The number of the collection report among the chain's functions. Without it the foot names nobody. */
  collectionFunction: 'FN20240214',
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

/** What the shops of each kind have sold. Without these fields all of them show 0. */
export interface SalesOfShopTypes {
  directAmount?: number
  franchiseAmount?: number
  onlineAmount?: number
}

/**
 * What was sold on a day or in a month: altogether, or by whom its tab names. A figure that doesn't come shows as "-", and a name as
 * nobody's.
 */
export interface SalesRow {
  billDate?: string
  year?: number
  month?: number
  ouName?: string
  opAreaName?: string
  shopName?: string
  employeeName?: string
  payamount: number
  qty: number
  billCount: number
  customerPrice: number
}

/** What was ordered, at each level of the tracking. Without the ids the level below is asked about everybody. */
export interface TrackedOrders {
  opAreaId1: number
  opAreaName1: string
  opAreaId2: number
  opAreaName2: string
  warZoneManager: string
  marketingHead: string
  customerId: number
  customerName: string
  productId: number
  productName: string
  productCode: string
  specName: string
  billCode: string
  billDate: string
  deliveryDate: string
  qty: number
  deliveryQty: number
  undeliveredQty: number
  amount: number
  billCount: number
}

/** Goods that the stock query has found, and what each warehouse has of them. Without `stock` it has none. */
export interface FoundGoods {
  skuId: number
  productCode: string
  skcName?: string
  skcCode?: string
  specifications?: string
}
export interface StockLine {
  stockName: string
  qty: number
  occupyQty: number
  availableQty: number
  transitQty: number
}
export interface GoodsStock {
  sku?: (FoundGoods & { retailPrice?: number })[] | null
  stock?: StockLine[] | null
  stocktotal?: StockLine[] | null
}

/** What a shop has bought out, by shop, by order and by goods. Without `shopId` and the codes, rows of one shop can't be told apart. */
export interface BuyOutOrder {
  shopId: number
  shopName: string
  billCode?: string
  buyOutName?: string
  billDate?: string
  skuId?: number
  productName?: string
  specName?: string
  productCode?: string
  qty: number
  inQty: number
  notInQty: number
  amount: number
}
/** What has become of the money that a shop has paid beforehand. A figure that doesn't come shows as "-". */
export interface BuyOutBalance {
  id?: string
  shopId: number
  shopName: string
  sBillNo: string
  createdTime?: string
  typeName?: string
  sourceBillCode?: string
  amount?: number
  balanceAmount?: number
  [figure: string]: unknown
}
