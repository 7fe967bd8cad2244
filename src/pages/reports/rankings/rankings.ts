import type { Text } from '@/api'
import { askShop, biBounds, goodsDetailsAddress } from '@/reports/bi'
import { askReport, assumed } from '@/reports/question'
import type { ReportColumn } from '@/reports/shown'
import {
  asPage,
  byTarget,
  count,
  frozen,
  money,
  numbered,
  openShop,
  percent,
  place,
  word,
  type Paged,
  type Ranking,
  type Row,
  type SalesOf,
  type ShownField,
} from './parts'
import { shopSalesAddress, goodsShopsAddress, shopTargetsAddress, type RankingQuestion } from './question'
import { storeRankings } from './stores'
import { wholesaleRankings } from './wholesale/rankings'

const areaAsked = ({ area }: RankingQuestion) => ({ opAreaId: area?.id ?? '' })
const target = [
  money('saleTarget', 'TotalSalesTargetS', '总销售目标'),
  percent('completionRate', 'TaskAchievementRate', '任务达成率'),
]
const ofShops = [
  money('payamount', 'actualSettlementAmount', '实际结算金额'),
  count('billCount', 'billCount2', '单数'),
  money('customerUnitPrice', 'customerUnitPrice', '客单价'),
  count('qty', 'Qty', '数量'),
  money('unitPriceOfParts', 'UnitPrices', '件单价'),
  ...target,
]
const ofClerks = (amount: ShownField) => [
  money(amount, 'actualSettlementAmount', '实际结算金额'),
  money('performanceAmount', 'amountPerformance', '业绩金额'),
  count('billCount', 'billCount2', '单数'),
  money('customerUnitPrice', 'customerUnitPrice', '客单价'),
  count('jointRate', 'jointRate', '连带率'),
]

/** Asks for a ranking by sales, with the values they are compared with. */
const bySales =
  (method: string, list: 'areaList' | 'storeList', more?: object): Ranking['ask'] =>
  async ({ ouIds, area, days }, page) => {
    const body = {
      route: 'seRetail',
      isSaleAmount: true,
      ouAreas: ouIds.map((ouId) => ({ ouId, areaId: area?.id ?? 0 })),
      ...biBounds(days),
      ...asPage(page),
      ...more,
    }
    return numbered(
      (
        await askReport<Record<typeof list, Paged> | null>('report', `BossFlagshipManagement/${method}`, body, {
          signal: page.signal,
        })
      )?.[list],
      page,
    )
  }
const salesOf = (amount: ShownField, prefix: SalesOf) => [
  money(amount, 'payamount2', '销售额'),
  count(`${prefix}TotalBillQty`, 'TotalSingularNumber', '总单数'),
  count(`${prefix}TotalQty`, 'allQty', '总数量'),
  money(`${prefix}AvgPrice`, 'AverageUnitPrice1', '平均单价'),
  money(`${prefix}CustomPrice`, 'customerUnitPrice', '客单价'),
  count(`${prefix}AvgDiscount`, 'AverageDiscount', '平均折扣'),
]
const comparedOf = (prefix: SalesOf) => [
  percent(`${prefix}YuanScore`, 'ringRatio', '环比'),
  percent(`${prefix}SameScore`, 'Yearonyear', '同比'),
]
const shopName = frozen(word('storeName', 'ShopName', '店铺名称'))
const shopColumns = [
  place('rankId', '排行'),
  shopName,
  ...salesOf('storeSaleAmount', 'posStore'),
  percent('posStoreReturnScore', 'ReturnRate', '退货率'),
]

/** The total of one kind of goods, or of its shops; 0 without sales. */
const byGoods = (method: string, more?: (question: RankingQuestion) => object): Ranking['ask'] =>
  byTarget(method, 'BI_ProductRanking', more)
const amounts = (...columns: [key: ShownField, name: string, chinese: string][]) =>
  columns.map(([key, ...text]): ReportColumn<Row> => ({ key, text, form: 'amount', value: (row) => row[key] ?? 0 }))
const ofGoods = [
  word('productName', 'goods', '商品'),
  word('productCode', 'ProductCode', '商品编码'),
  ...amounts(['payamount', 'actualSettlementAmount', '实际结算金额']),
  count('invQty', 'inventoryQuantity', '库存数量'),
  count('qty', 'SalesVolume', '销量'),
  ...amounts(
    ['inventorySalesRatio', 'stockToSalesRatio', '存销比'],
    ['turnoverRate', 'transferTacticProjectList_23', '周转率'],
    ['averageUnitPrice', 'AverageUnitPrice1', '平均单价'],
    ['averageDiscount', 'AverageDiscount', '平均折扣'],
  ),
]

const noSales: Text = ['noSales', '这段时间没有销售']
const clerksOfShop: Ranking = {
  title: ['ShopAssistantRanking', '店员排行'],
  empty: noSales,
  async ask({ days, shop = { id: 0, name: '' } }, page) {
    // Only this list uses another name for the shop, and it returns no total.
    const items =
      (await askShop<Row[] | null>('EmployyeDetailsList', { days, shop }, page.signal, {
        shopId: undefined,
        shopID: shop.id,
        ...asPage(page),
      })) ?? []
    return numbered({ items, totalCount: items.length < page.take ? page.skip + items.length : Infinity }, page)
  },
  columns: [
    place('serialNumber', '序号'),
    frozen(word('employeeName', 'ShopAssistant', '店员')),
    ...ofClerks('payamount'),
    percent('continuousOrderRate', 'EvenOrderRate', '连单率'),
  ],
}

const records = {
  productRanking: {
    title: ['CommodityRankings', '商品排行'],
    empty: noSales,
    ask: byGoods('ProductSalesRanking', () => ({ isTop: false })),
    cards: 'first',
    columns: [
      place('ranking', '排行'),
      frozen({ ...word('productName', 'goods', '商品'), below: ({ productCode }) => productCode }),
      ...amounts(
        ['actualSettlementAmount', 'actualSettlementAmount', '实际结算金额'],
        ['payamount', 'payamount2', '销售额'],
        ['averageUnitPrice', 'AverageUnitPrice1', '平均单价'],
        ['retailPrice', 'retailPrice', '零售价'],
        ['averageDiscount', 'AverageDiscount', '平均折扣'],
        ['turnoverRate', 'transferTacticProjectList_23', '周转率'],
        ['inventorySalesRatio', 'stockToSalesRatio', '存销比'],
      ),
    ],
    open: (row, question) => goodsDetailsAddress(row, question),
    actions: [
      {
        text: ['ShopRanking1', '店铺排行'],
        addressOf: ({ productId }, question) => goodsShopsAddress(productId, question),
      },
    ],
  },
  CommodityDetails: {
    title: (t) => t('goods', '商品') + t('ShopRanking1', '店铺排行'),
    takesDays: true,
    ask: byGoods('ProductSalesRankingDetailsByOpArea', ({ area, productId }) => ({
      opAreaId: area?.id ?? 0,
      productId,
    })),
    columns: [place('ranking', '排名'), frozen(word('shopName', 'ShopName', '店铺名称')), ...ofGoods],
    open: openShop,
  },
  SingleParagraph: {
    title: (t) => `${t('BusinessArea', '业务地区')}-${t('SaleIndividualGoods', '单款商品销售')}`,
    takesDays: true,
    ask: byGoods('ProductSalesRankingDetails', (question) => ({
      ...areaAsked(question),
      productId: question.productId,
    })),
    columns: [place('ranking', '排名'), frozen(word('opAreaName', 'BusinessArea', '业务地区')), ...ofGoods],
    open({ opAreaId, opAreaName, last, productId }, question) {
      const area = { id: opAreaId, name: opAreaName }
      return last ? goodsShopsAddress(productId, question, area) : { area }
    },
  },
  businessRanking: {
    title: ['BusinessAreaRanking', '业务地区排行'],
    ask: byTarget('SearchSalesTargetDetailsByOp', 'BI_TheaterRanking', areaAsked),
    columns: [place('ranking', '排行'), frozen(word('opAdreaName', 'BusinessArea', '业务地区')), ...ofShops],
    open({ opAdreaId, opAdreaName, last }, question) {
      const area = { id: opAdreaId, name: opAdreaName }
      return last ? shopTargetsAddress(area, question) : { area }
    },
  },
  RankingStore: {
    title: ['StoreRanking1', '门店排行'],
    ask: byTarget('SearchSalesTargetDetails', 'BI_StoreRanking'),
    columns: [place('ranking', '排行'), frozen(word('shopName', 'stores', '门店')), ...ofShops],
    open: openShop,
  },
  ShopRanking: {
    title: ['ShopRanking1', '店铺排行'],
    ask: byTarget('SearchSalesTargetDetails', 'BI_StoreRanking', areaAsked),
    columns: [place('ranking', '排名'), frozen(word('shopName', 'ShopName', '店铺名称')), ...ofShops],
    open: openShop,
  },
  clerk: {
    title: ['ShopAssistant', '店员'],
    empty: noSales,
    ask: byTarget('EmployyeDetails', 'BI_ShoppingGuideRanking'),
    columns: [
      place('ranking', '排行'),
      frozen(word('employeeName', 'ShopAssistant', '店员')),
      ...ofClerks('actualPayamount'),
      count('continuousOrderRate', 'EvenOrderRate', '连单率'),
      ...target,
    ],
  },
  ClerkRanking: clerksOfShop,
  storePeopledetailed: { ...clerksOfShop, title: ['clerkEffect', '店员人效'] },
  areas: {
    title: ['BusinessAreaRanking', '业务地区排行'],
    ask: bySales('SearchFlagShipTopSale', 'areaList'),
    cards: 'offered',
    columns: [
      place('rankId', '排行'),
      frozen(word('areaName', 'BusinessArea', '业务地区')),
      ...salesOf('areaSaleAmount', 'topArea'),
      ...comparedOf('topArea'),
      percent('topAreaMoreScore', 'jointRate', '连带率'),
    ],
    open: (row, question) => shopSalesAddress(row, question),
  },
  seRetailOfflineDetail: {
    title: ['ShopRanking1', '店铺排行'],
    ask: bySales('SearchFlagShipTopAreaShopSale', 'storeList'),
    cards: 'offered',
    open: openShop,
    columns: [
      place('rankId', '排行'),
      shopName,
      ...salesOf('storeSaleAmount', 'topAreaStore'),
      ...comparedOf('topAreaStore'),
      percent('topAreaStoreScore', 'jointRate', '连带率'),
      percent('topAreaStoreReturnScore', 'ReturnRate', '退货率'),
    ],
  },
  seRetailOfflineStore: {
    title: ['storeSales', '店铺销售'],
    ask: bySales('SearchFlagShipPosShopSale', 'storeList'),
    cards: 'first',
    ofToday: true,
    columns: shopColumns,
    open: openShop,
  },
  seRetailOnlineDetail: {
    title: ['onlineShop', '线上店'],
    ask: bySales('SearchFlagShipPosShopSale', 'storeList', assumed.onlineShops),
    columns: shopColumns,
  },
  ...storeRankings,
  ...wholesaleRankings,
} satisfies Record<string, Ranking>

export type RankingName = keyof typeof records
export const rankings: Record<RankingName, Ranking> = records
