import type { Text, Translate } from '@/api'
import { dateText, figureText } from '@/common'
import { assumed } from '@/reports/question'
import { columnsOf, type Figure, type ReportColumn } from '@/reports/shown'
import type { MonthFigures, MonthRow, Without } from './ask'

/** This month, the month before, or the same month a year before. */
interface Neighbour {
  name?: string
  bills?: number
  several?: number
  grown?: number | null
}
type Row = MonthRow & Neighbour
const { word, money, count, percent } = columnsOf<Row>()
const month: ReportColumn<Row> = { key: 'date', text: ['Month', '月份'], value: ({ date }) => dateText(date, 'Y/m') }

/** A line with one figure, which opens to a table. */
export interface OpeningRow {
  text: Text
  /** The text of the closed line, from the record that all lines of its block share. */
  figureOf: (record: MonthFigures) => Pick<Figure, 'value' | 'form'> & { text?: string }
  /** A note below the name. */
  under?: (record: MonthFigures, t: Translate) => string
  method: string
  without?: Without[]
  columns: ReportColumn<Row>[]
  /** The table is read from the block's record. */
  ofRecord?: (record: MonthFigures, t: Translate) => Row[]
  /** The table contains all shops. The amounts of other shops are only for the office. */
  ofAllShops?: boolean
}

/** A figure of the shop beside those of its area and its organisation. */
const besideOthers = (name: 'Discount' | 'CustomerPrice', column = name === 'Discount' ? percent : money) => [
  month,
  column(`shop${name}`, 'thisShop', '本店'),
  column(`area${name}`, 'BusinessArea', '业务地区'),
  column(`ou${name}`, 'Ou', '组织'),
]
const byMonth = [
  month,
  money('actualPayamount', 'payamount2', '销售额'),
  money('saleTarget', 'saleTarget', '销售目标'),
  percent('successRate', 'targetRate', '完成率'),
]

/**
 * This month, the month before and the same month a year before, as rows. The service has a separate field for each of their
 * figures.
 */
const neighbours = (record: MonthFigures, t: Translate): Neighbour[] => [
  {
    name: t('thisMonthSelf', '当月'),
    bills: record[assumed.billsOfMonth.now],
    several: record.monthJointOrderRate,
    grown: null,
  },
  {
    name: t('monthBefore', '上月同期'),
    bills: record[assumed.billsOfMonth.monthBefore],
    several: record.upMonthJointOrderRate,
    grown: record.actualPayamountMonthRate,
  },
  {
    name: t('yearBefore', '去年同期'),
    bills: record[assumed.billsOfMonth.yearBefore],
    several: record.yearMonthJointOrderRate,
    grown: record.actualPayamountYearRate,
  },
]

export const operations: OpeningRow[] = [
  {
    text: ['nationalRanking', '全国排名'],
    method: 'GetTradeOuInfo',
    ofAllShops: true,
    figureOf: ({ nationwideIndex, shopCount }) => ({
      value: nationwideIndex ? `${nationwideIndex} / ${shopCount}` : null,
    }),
    columns: [
      word('ouIndex', 'ranking', '排名'),
      word('shopName', 'Shop', '店铺'),
      word('areaName', 'BusinessArea', '业务地区'),
      money('actualPayamount', 'payamount2', '销售额'),
    ],
  },
  {
    text: ['salesOfMonth', '当月销售额'],
    method: 'GetTradeInfo',
    figureOf: ({ monthActualPayamount }) => ({ value: monthActualPayamount, form: 'money' }),
    ofRecord: neighbours,
    columns: [
      word('name', 'comparedWith', '对比'),
      count('bills', 'billCount2', '单数'),
      percent('several', 'EvenOrderRate', '连单率'),
      percent('grown', 'salesGrowth', '销售增长'),
    ],
  },
  {
    text: ['saleTarget', '销售目标'],
    method: 'GetTradeMonthIndex',
    figureOf: ({ saleTarget }) => ({ value: saleTarget, form: 'money' }),
    under: ({ remainingAmount = 0 }, t) =>
      remainingAmount > 0 ? t('leftToTarget', '还差 {0}', figureText(remainingAmount, 'money')) : '',
    columns: byMonth,
  },
  {
    text: ['expectedCompletion', '预计完成率'],
    method: 'GetTradeMonthIndex',
    figureOf: ({ predictionSaleTargetSuccess }) => ({ value: predictionSaleTargetSuccess, form: 'percent2' }),
    under: ({ dateSchedule }, t) =>
      dateSchedule ? t('monthGone', '时间进度 {0}', figureText(dateSchedule, 'percent2')) : '',
    columns: byMonth,
  },
  {
    text: ['salesOfYear', '当年累计销售'],
    method: 'GetTradeYearToNow',
    figureOf: ({ yearToNowPerformanceAmount }) => ({ value: yearToNowPerformanceAmount, form: 'money' }),
    columns: [
      month,
      money('actualPayamount', 'payamount2', '销售额'),
      percent('shopDiscount', 'AverageDiscount', '平均折扣'),
      money('jointRate', 'jointRate', '连带率'),
    ],
  },
  {
    text: ['discountOfMonth', '当月平均折扣'],
    method: 'GetTradeNowMonth',
    figureOf: ({ monthDiscount }) => ({ value: monthDiscount, form: 'percent2' }),
    columns: besideOthers('Discount'),
  },
  {
    text: ['severalOfMonth', '当月连单率'],
    method: 'GetTradeNowMonthJointRate',
    figureOf: ({ monthJointOrderRate }) => ({ value: monthJointOrderRate, form: 'percent2' }),
    columns: besideOthers('Discount'),
  },
  {
    text: ['customerPriceOfMonth', '平均客单价'],
    method: 'GetTradeNowMonthCustomerPrice',
    figureOf: ({ monthCustomerPrice }) => ({ value: monthCustomerPrice, form: 'money' }),
    columns: besideOthers('CustomerPrice'),
  },
  {
    text: ['floorEffectOfMonth', '月均坪效'],
    method: 'GetTradeNowMonthFlatEffect',
    figureOf: ({ monthDiscountSize }) => ({ value: monthDiscountSize, form: 'money' }),
    columns: besideOthers('CustomerPrice'),
  },
  {
    text: ['Monthlyaveragehumanefficiency', '月均人效'],
    method: 'GetTradeNowMonthHumanEfficiency',
    figureOf: ({ monthPeopleSize }) => ({ value: monthPeopleSize, form: 'money' }),
    columns: besideOthers('CustomerPrice'),
  },
]

const ofMembers = (column: typeof money) => [
  month,
  column('joinRate', 'thisShop', '本店'),
  percent('yearOnYearRate', 'Yearonyear', '同比'),
  percent('monthOnMonthRate', 'ringRatio', '环比'),
]
export const members: OpeningRow[] = [
  {
    text: ['bestOfMembers', '销量前十商品'],
    method: 'GetVipProductTop10',
    without: ['areaId'],
    figureOf: ({ best }) => ({ value: best || null, text: best }),
    columns: [
      word('ouIndex', 'ranking', '排名'),
      word('productName', 'goods', '商品'),
      count('qty', 'SalesVolume', '销量'),
      money('amount', 'payamount2', '销售额'),
    ],
  },
  {
    text: ['piecesOfMembers', '会员连带率'],
    method: 'GetVipJointRate',
    without: ['areaId'],
    figureOf: ({ jointRate }) => ({ value: jointRate, form: 'money' }),
    columns: ofMembers(money),
  },
  {
    text: ['severalOfMembers', '会员连单率'],
    method: 'GetVipJointNumber',
    without: ['areaId', 'customerId'],
    figureOf: ({ jointOrderRate }) => ({ value: jointOrderRate, form: 'percent2' }),
    columns: ofMembers(percent),
  },
  {
    text: ['shareOfMembers', '会员消费占比'],
    method: 'GetVipSaleReport',
    figureOf: ({ saleRate }) => ({ value: saleRate, form: 'percent2' }),
    columns: besideOthers('Discount'),
  },
]

export interface MonthTab {
  text: Text
  method: string
  /** The answer is one record, or rows, possibly page by page. */
  figures?: (record: MonthFigures | undefined, t: Translate) => Figure[]
  columns?: ReportColumn<Row>[]
  isPaged?: boolean
  /** Only with a member system. */
  ofMembers?: boolean
}

const sales = money('actualPayamount', 'payamount2', '销售额')
const discount = percent('discount', 'AverageDiscount', '平均折扣')
const figuresOf = (
  record: MonthFigures | undefined,
  t: Translate,
  rows: [field: keyof MonthFigures, text: Text, form?: Figure['form']][],
): Figure[] =>
  rows.map(([field, text, form = 'number']) => ({ text: t(...text), value: record && (record[field] ?? null), form }))

export const tabs: MonthTab[] = [
  {
    text: ['Storemetrics', '店铺指标'],
    method: 'GetShopInfo',
    figures: (record, t) =>
      figuresOf(record, t, [
        ['customerPrice', ['customerUnitPrice', '客单价'], 'money'],
        ['jointRate', ['jointRate', '连带率'], 'money'],
        ['orderOnePrice', ['UnitPrices', '件单价'], 'money'],
        ['qty', ['saleQty', '销售数量']],
        ['discount', ['AverageDiscount', '平均折扣'], 'percent2'],
        ['newMemberCount', ['newMemberQty', '新增会员数']],
        ['memberSaleRate', ['MemberPayamountRatio', '会员销售占比'], 'percent2'],
        ['sellingRate', ['sellingRate', '动销率'], 'percent2'],
        ['chenldRate', ['closeRate', '成交率'], 'percent2'],
        ['forwardSaleAmount', ['fullPriceSales', '正价销售额'], 'money'],
        ['forwardSaleQty', ['fullPriceQty', '正价销量']],
      ]),
  },
  {
    text: ['Performancedetails', '业绩详情'],
    method: 'GetShopPerformanceInfo',
    columns: [
      { key: 'date', text: ['date', '日期'], value: ({ date }) => dateText(date, 'm-d') },
      sales,
      discount,
      percent('completionRate', 'targetRate', '完成率'),
    ],
  },
  {
    text: ['Brandperformance', '品牌业绩'],
    method: 'GetShopBrandPerformance',
    isPaged: true,
    columns: [
      word('brandName', 'Brand', '品牌'),
      sales,
      discount,
      percent('yearOnYearRate', 'Yearonyear', '同比'),
      percent('monthOnMonthRate', 'ringRatio', '环比'),
    ],
  },
  {
    text: ['Storestaffperformance', '店员业绩'],
    method: 'GetEmpShopInfo',
    columns: [
      word('employeeName', 'ShopAssistant', '店员'),
      money('performanceAmount', 'amountPerformance', '业绩金额'),
      percent('successRate', 'targetRate', '完成率'),
      percent('contributionRate', 'contributionRate', '贡献率'),
    ],
  },
  {
    text: ['VIPsituation', 'VIP情况'],
    method: 'GetVipReport',
    ofMembers: true,
    figures: (record, t) =>
      figuresOf(record, t, [
        ['actualPayamount', ['MemberSalesPerformance', '会员销售业绩'], 'money'],
        ['saleRate', ['MemberPayamountRatio', '会员销售占比'], 'percent2'],
        ['jointRate', ['jointRate', '连带率'], 'money'],
        ['jointOrderRate', ['EvenOrderRate', '连单率'], 'percent2'],
      ]),
  },
]

/** Only for the current month, because a past month has no figures for today. */
const current: Parameters<typeof figuresOf>[2] = [
  ['weetPerformanceAmount', ['weekPerformance', '本周'], 'money'],
  ['dayPerformanceAmount', ['dayPerformance', '今日'], 'money'],
]
export const headline = (record: MonthFigures | undefined, t: Translate, isCurrent: boolean): Figure[] =>
  figuresOf(record, t, [
    ['completionRate', ['targetRate', '完成率'], 'percent2'],
    ['performanceAmount', ['monthPerformance', '当月业绩'], 'money'],
    ...(isCurrent ? current : []),
    ['yearOrYeaeRate', ['Yearonyear', '同比'], 'percent2'],
    ['montOrMonthRate', ['ringRatio', '环比'], 'percent2'],
  ])
