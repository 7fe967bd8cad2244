import type { Text } from '@/api'
import { biAddress, type BiQuestion } from '@/reports/bi'

/** BI's menu: its groups of reports, in their order. */
export const groups: { code: string; text: Text }[] = [
  { code: 'ChampionList', text: ['ChampionshipList', '冠军榜'] },
  { code: 'PosBiReport', text: ['Retail', '零售'] },
  { code: 'GoodsBI', text: ['Inventory', '库存'] },
  { code: 'FinanceBI', text: ['IsFinance', '财务'] },
  { code: 'WholesaleBI', text: ['prohit06', '批发'] },
  { code: 'BImember', text: ['CRM', '会员'] },
]

export interface Entry {
  group: string
  /** The module that is needed to see the report. */
  systemCode: string
  text: Text
  route: string
  /** How the address names the organisations: by separate parameters, or in one record. Missing when the page needs none. */
  takes?: 'question' | 'record'
}

const bi = (name: string) => `/pages/BI/${name}/${name}`

/** All reports. A report without a page isn't shown, so a new report needs both a line here and a page. */
export const entries: Entry[] = [
  {
    group: 'ChampionList',
    systemCode: 'BI_TheaterRanking',
    text: ['BusinessAreaRanking', '业务地区排行'],
    route: bi('businessRanking'),
    takes: 'question',
  },
  {
    group: 'ChampionList',
    systemCode: 'BI_StoreRanking',
    text: ['StoreRanking1', '门店排行'],
    route: bi('RankingStore'),
    takes: 'record',
  },
  {
    group: 'ChampionList',
    systemCode: 'BI_ProductRanking',
    text: ['CommodityRankings', '商品排行'],
    route: bi('productRanking'),
    takes: 'question',
  },
  {
    group: 'ChampionList',
    systemCode: 'BI_ShoppingGuideRanking',
    text: ['ShopAssistantRanking', '店员排行'],
    route: bi('clerk'),
    takes: 'question',
  },
  {
    group: 'PosBiReport',
    systemCode: 'singleStoreAnalysis',
    text: ['singleStoreAnalysis', '单店分析'],
    route: '/pages/BI/index/index',
  },
  {
    group: 'PosBiReport',
    systemCode: 'biStoreTimeSlotReport',
    text: ['storeTimeSlotReport', '时段分析'],
    route: '/pages/BIreport/POSBi/biStoreTimeSlotReport/biStoreTimeSlotReportList',
  },
  {
    group: 'PosBiReport',
    systemCode: 'seRetail',
    text: ['retailSales', '零售销售'],
    route: bi('seRetail'),
    takes: 'question',
  },
  {
    group: 'PosBiReport',
    systemCode: 'seRetaildown',
    text: ['offlineRetail', '零售线下'],
    route: bi('seRetailOffline'),
    takes: 'question',
  },
  {
    group: 'PosBiReport',
    systemCode: 'StoreRetail',
    text: ['storesOfMonth', '门店月报'],
    route: '/pages/BIreport/POSBi/StoreRetail/StoreRetailList',
  },
  {
    group: 'PosBiReport',
    systemCode: 'Performancetargets',
    text: ['Performancetargets', '业绩目标'],
    route: '/pages/BIreport/POSBi/Performancetargets/PerformancetargetsList',
  },
  {
    group: 'PosBiReport',
    systemCode: 'StoreEffect_humanEffect',
    text: ['storeAndHumanEffect', '店效人效'],
    route: bi('shopperEfficiency'),
    takes: 'record',
  },
  {
    group: 'PosBiReport',
    systemCode: 'ProductAnalysis',
    text: ['ProductAnalysis', '商品分析'],
    route: '/pages/BIreport/POSBi/ProductAnalysis/ProductAnalysisList',
  },
  {
    group: 'GoodsBI',
    systemCode: 'seInventory',
    text: ['inventoryAge', '库龄分析'],
    route: bi('seInventory'),
    takes: 'question',
  },
  {
    group: 'FinanceBI',
    systemCode: 'retail_gros_profit_analysis',
    text: ['retailGrossProfit', '零售毛利分析'],
    route: bi('retail_gros_profit_analysis'),
    takes: 'question',
  },
  {
    group: 'FinanceBI',
    systemCode: 'commissionanalysis',
    text: ['commissionanalysis', '佣金分析'],
    route: '/pages/financial/commissionanalysis/commissionanalysis',
  },
  {
    group: 'FinanceBI',
    systemCode: 'incentiveAnalysis',
    text: ['incentiveAnalysis', '激励分析'],
    route: '/pages/financial/incentiveAnalysis/incentiveAnalysis',
  },
  {
    group: 'FinanceBI',
    systemCode: 'GrossMargin',
    text: ['GrossMargin', '毛利'],
    route: '/pages/GrossMargin/GrossMargin',
  },
  {
    group: 'WholesaleBI',
    systemCode: 'seGrossSales',
    text: ['SalesOverview', '销售总览'],
    route: bi('seGrossSales'),
    takes: 'question',
  },
  {
    group: 'WholesaleBI',
    systemCode: 'seWholesaleSales',
    text: ['WholesaleSales', '批销销售'],
    route: bi('seWholesaleSales'),
    takes: 'question',
  },
  {
    group: 'BImember',
    systemCode: 'BImember',
    text: ['memberDetails', '会员明细'],
    route: bi('memberDetails'),
    takes: 'record',
  },
  {
    group: 'BImember',
    systemCode: 'memberOverview',
    text: ['memberOverview', '会员总览'],
    route: bi('memberOverview'),
    takes: 'question',
  },
]

export const addressOf = ({ route, takes }: Entry, question: BiQuestion) =>
  takes ? biAddress(route, question, takes === 'record') : route
