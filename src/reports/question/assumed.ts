/**
 * Calls that no contract names yet. The sandbox answers them; with a real back end they have to be agreed on.
 */
export const assumed = {
  /** Data warehouse: the sales of shops in a period and a year before, by shop, series and goods; with `IsPenetrate` the brands of a series. */
  retailInquiry: 'query/retailInquiry',
  /** The number of the collection report among the chain's functions. Without it the page's foot names nobody. */
  collectionFunction: 'FN20240214',
  /** Restricts the list of shops to those that sell online. */
  onlineShops: { dataSourceType: 1 },
  /** Inventory report service: what changed the stock of a warehouse, with `qty` in both of its balances. */
  stockLedger: 'InvAccountsChartManagement/Query',
  /** Wholesale service: orders by area manager, by customer and by goods, and the orders of some goods. */
  trackedManagers: 'GetSummaryList',
  trackedCustomers: 'GetCustomerList',
  trackedGoods: 'GetGoodsList',
  trackedOrders: 'GetOrderList',
  /** Retail service: what shops pay for goods, and what they sold without having it in stock. */
  supplyPrices: 'SupplyPrice/GetAll',
  backorders: 'SdPosBackorder/GetAll',
  /** The company's report service: shops whose goods have cost more than an amount, shops by sales per clerk, and the members of a period. */
  shopsOfValue: 'BossExclusivePlateManagement/PhysicalShopDataDetails',
  effectsOfShops: 'BossExclusivePlateManagement/SearchHumanEffectDetails',
  membersOfCard: 'BossExclusivePlateManagement/SearchMemberDetails',
  /** The dictionary of what points can be exchanged for. */
  exchangeTypes: 'CRM_ExchangeType',
  /** How many bills a shop had this month, the month before and a year before. With other names they show "-". */
  billsOfMonth: { now: 'monthBillCount', monthBefore: 'upMonthBillCount', yearBefore: 'yearMonthBillCount' },
} as const

/** A member in the list of members. Without this field no day is shown beside "注册". */
export interface Registered {
  registerTime: string
}

/** Sales, and those at the same time of last year. */
export interface Compared {
  actualPayamount?: number
  yoyActualPayamount?: number
}
export interface RetailInquiryAnswer {
  summary?: Compared
  shops?: (Compared & { shopName: string })[] | null
  series?: (Compared & { seriesId: number; seriesName: string })[] | null
  products?: { productName: string; qty: number; actualPayamount: number }[] | null
  brands?: (Compared & { brandName: string })[] | null
}

/** The sales of each kind of shop. Without these fields all of them show 0. */
export interface SalesOfShopTypes {
  directAmount?: number
  franchiseAmount?: number
  onlineAmount?: number
}

/**
 * The sales of a day or month, in total or by the employee that the tab names. A missing figure is shown as "-", and a missing
 * name as nobody's.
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

/** Orders at each level of the tracking. Without the ids, the next level would be about everybody. */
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

/** Goods found by the stock query, with the stock of each warehouse. A missing `stock` means none. */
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

/**
 * Goods that a shop has bought out, by shop, by order and by goods. Without `shopId` and the codes, rows of one shop can't
 * be distinguished.
 */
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
/** How much of a shop's prepayment is left. A missing figure is shown as "-". */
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
  butOutReceivedAmount?: number
  occupyAmount?: number
  rfoAmount?: number
  actualAmount?: number
  writeOffAmount?: number
  terminatedWriteOffAmount?: number
  rtoAmount?: number
  availableAmount?: number
}

/*
 * What some reports rely on in their answers:
 * - Available stock is asked for with the user's organisation, beside warehouses of the head office. Where that finds nothing,
 *   邻店 and 总仓 are empty, and the question has to name the warehouses' own organisation.
 * - The BI home's `qoqRate` of retail is 0.12 for 12%. If it is 12, 环比 reads 1200%, and its `form` is "percent".
 * - The share of the stock, `invratio`, is a fraction too. If it is 12, 库存占比 reads 1200%.
 * - Shops in 时段分析, 门店月报 and 费用报表 have a `shopId`. Without it a tap on one leads to the figures of all.
 * - Areas in 业绩目标 have `saleTarget` and `successRate`, as shops do. Without them both columns show "-".
 * - Rows of 店效 have a `categoryName` or a `brandName`. Without it nobody reads whose figures they are.
 * - The summary of purchases in 商品详情 has the names of its lines. With others it shows 0 above them.
 */
