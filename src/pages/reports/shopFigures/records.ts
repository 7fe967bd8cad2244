import type { EChartsCoreOption } from 'echarts/core'
import type { Text, Translate } from '@/api'
import { dateText } from '@/common'
import { chartOf, type Figure, type ReportColumn } from '@/reports/shown'

/** A week of a chart. Each chart reads some of its figures. */
export interface Week {
  dateTimeStart: string
  dateTimeEnd: string
  performanceAmount?: number
  returnAmount?: number
  flatEffect?: number
  humanEffect?: number
  actualPayamount?: number
  memberActualPayamount?: number
  memberSalesRatio?: number
  addMemberCount?: number
  addPayMemberCount?: number
  addPayMemberProportion?: number
}
/** A row of a table: a day, a payment, or a kind of goods. */
export interface ListedRow {
  dateTime?: string
  name?: string
  categoryName?: string
  brandName?: string
  billDate?: string
  billCode?: string
  actualPayamount?: number
  payamount?: number
  qty?: number
  customerUnitPrice?: number
  billCount?: number
  jointRate?: number
  proportion?: number
  returnAmount?: number
  returnQty?: number
  returnBillCount?: number
  totalPayAmount?: number
  targetPayAmount?: number
  completionRate?: number
}
interface Targets {
  saleTarget?: number
  memberSaleTarget?: number
  newMemberSaleTarget?: number
  memberRebuyTarget?: number
  newMemberSaleRatioTarget?: number
  memberRebuyRatioTarget?: number
  fanTarget?: number
  memberTarget?: number
  inspectionTarget?: number
}
interface MemberSales {
  memberActualPayamount?: number
  actualPayamount?: number
  billCount?: number
  addMemberCount?: number
  memberCountForPayamount?: number
  customerUnitPrice?: number
  jointSalesRatio?: number
}

interface Chart {
  method: string
  title: Text
  unit?: Text
  optionOf: (weeks: Week[], t: Translate) => EChartsCoreOption
}

export interface ShopPage {
  title: Text
  /** Each page's answer has figures of its own. */
  figures?: { method: string; read: (answer: never, t: Translate) => Figure[] }
  charts?: Chart[]
  table?: {
    /** The tables of the page. If there are several, the user chooses one by its name. */
    methods: { method: string; text: Text }[]
    /** Rows per page. Without it, one answer contains all rows. */
    size?: number
    moreFields?: object
    columns: ReportColumn<ListedRow>[]
  }
  /** The rows belong to one kind of payment, which can be chosen. */
  byPayType?: boolean
}

/** A figure with two decimals, such as "12.00"; a missing one is "0". */
const figure = (key: keyof ListedRow, ...text: Text): ReportColumn<ListedRow> => ({
  key,
  text,
  form: 'amount',
  value: (row) => row[key] || 0,
})
const asItIs = (key: keyof ListedRow, ...text: Text): ReportColumn<ListedRow> => ({ key, text, isNumber: true })
const date: ReportColumn<ListedRow> = { key: 'dateTime', text: ['date', '日期'], frozen: true }
const yuan: Text = ['element', '元']
const list = (method: string): { method: string; text: Text }[] => [{ method, text: ['details', '明细'] }]

const weekName = ({ dateTimeStart, dateTimeEnd }: Week) =>
  dateTimeStart === dateTimeEnd ? dateTimeStart : `${dateTimeStart}-${dateTimeEnd}`
const values = (weeks: Week[], key: keyof Week) => weeks.map((week) => Number(week[key] ?? 0))
const inFour = { inView: 4 }
/** Writes the amounts of a weekly chart in thousands, from 1,000 on. */
const thousands = {
  inView: 4,
  formatValue: (value: number) =>
    Math.abs(value) < 1000 ? String(Math.round(value)) : `${Number((value / 1000).toFixed(2))}K`,
}
const wholeNumbers = { inView: 4, minInterval: 1, formatValue: (value: number) => String(Math.round(value)) }

const targetNames: [key: keyof Targets, text: Text, isRate?: boolean][] = [
  ['saleTarget', ['saleTarget', '销售目标']],
  ['memberSaleTarget', ['memberSaleTarget', '会员销售目标']],
  ['newMemberSaleTarget', ['newMemberSaleTarget', '新会员销售目标']],
  ['memberRebuyTarget', ['memberRebuyTarget', '会员复购目标']],
  ['newMemberSaleRatioTarget', ['newMemberSaleRatioTarget', '新会员销售占比目标'], true],
  ['memberRebuyRatioTarget', ['memberRebuyRatioTarget', '会员复购占比目标'], true],
  ['fanTarget', ['fanTarget', '粉丝目标']],
  ['memberTarget', ['memberTarget', '会员目标']],
  ['inspectionTarget', ['inspectionTarget', '巡店目标']],
]

const records = {
  totalSales: {
    title: ['SalesProfile', '销售概况'],
    charts: [
      {
        method: 'SalesOverviewByWeek',
        title: ['SalesProfile', '销售概况'],
        unit: yuan,
        optionOf: (weeks, t) =>
          chartOf(
            weeks.map(weekName),
            [{ name: t('SalesPerformance1', '销售业绩'), values: values(weeks, 'performanceAmount') }],
            inFour,
          ),
      },
    ],
    table: {
      methods: list('SalesOverviewList'),
      size: 25,
      columns: [
        date,
        figure('qty', 'SalesVolume', '销量'),
        figure('actualPayamount', 'payamount2', '销售额'),
        figure('customerUnitPrice', 'customerUnitPrice', '客单价'),
        figure('billCount', 'billCount2', '单数'),
        asItIs('jointRate', 'jointRate', '连带率'),
      ],
    },
  },
  returnGoods: {
    title: ['returnGoods', '退货'],
    charts: [
      {
        method: 'ReturnGoodsOverviewByWeek',
        title: ['ReturnTrend', '退货趋势'],
        unit: yuan,
        // Returns are drawn as positive values.
        optionOf: (weeks, t) =>
          chartOf(
            weeks.map((week) => `${week.dateTimeStart}-${week.dateTimeEnd}`),
            [{ name: t('RefundAmount', '退款金额'), values: values(weeks, 'returnAmount').map(Math.abs) }],
            inFour,
          ),
      },
    ],
    table: {
      methods: list('ReturnGoodsOverviewList'),
      size: 32,
      columns: [
        date,
        figure('returnAmount', 'ReturnAmount1', '退货额'),
        figure('returnQty', 'ReturnQuantity', '退货量'),
        figure('returnBillCount', 'NumberOfReturnOrders', '退货单数'),
        figure('qty', 'SalesVolume', '销量'),
        figure('payamount', 'payamount2', '销售额'),
      ],
    },
  },
  StoreEnergy: {
    title: ['efficiency', '店效'],
    charts: [
      {
        method: 'StoreEffectivenessByWeek',
        title: ['efficiency', '店效'],
        unit: yuan,
        optionOf: (weeks, t) =>
          chartOf(
            weeks.map(weekName),
            [
              { name: t('effect', '坪效'), values: values(weeks, 'flatEffect'), kind: 'column', color: '#8152ec' },
              {
                name: t('humanEffect', '人效'),
                values: values(weeks, 'humanEffect'),
                kind: 'column',
                color: '#06c991',
              },
            ],
            inFour,
          ),
      },
    ],
    table: {
      methods: [
        { method: 'StoreEffectOverviewByCategory', text: ['byCategory', '按类目'] },
        { method: 'StoreEffectOverviewByBrand', text: ['byBrand', '按品牌'] },
      ],
      columns: [
        {
          key: 'name',
          text: ['Name', '名称'],
          frozen: true,
          value: ({ categoryName, brandName, name }) => categoryName ?? brandName ?? name,
        },
        { key: 'actualPayamount', text: ['payamount2', '销售额'], form: 'money' },
        asItIs('qty', 'SalesVolume', '销量'),
        { key: 'proportion', text: ['qtyRatio', '销售占比'], form: 'percent' },
      ],
    },
  },
  AmountCollected: {
    title: ['takings', '收款'],
    byPayType: true,
    table: {
      methods: list('PayTypeOverviewList'),
      size: 25,
      columns: [
        { key: 'billDate', text: ['Time', '时间'], value: (row) => dateText(row.billDate, 'Y-m-d H:i:s') },
        figure('payamount', 'DetailsReceiptsExpenses', '收/支明细'),
        { key: 'billCode', text: ['POSBillNo', 'POS单号'] },
      ],
    },
  },
  SalesTarget: {
    title: ['saleTarget', '销售目标'],
    figures: {
      method: 'ShopTargetTotal',
      read: (answer: Targets | undefined, t) =>
        targetNames.map(([key, text, isRate]) => ({
          text: t(...text),
          value: answer && (answer[key] ?? 0),
          form: isRate ? 'percent' : 'number',
        })),
    },
    table: {
      methods: list('ShopTargetList'),
      size: 32,
      moreFields: { dataType: 1 },
      columns: [
        date,
        figure('targetPayAmount', 'TargetValue1', '目标值'),
        figure('totalPayAmount', 'CompletionValue', '完成值'),
        { key: 'completionRate', text: ['achievement', '达成率'], form: 'percent' },
      ],
    },
  },
  MemberSales: {
    title: ['memberSales', '会员销售'],
    figures: {
      method: 'MemberSalesTotal',
      read: (sums: MemberSales | undefined, t) => [
        {
          text: t('MemberSalesPerformance', '会员销售业绩'),
          value: sums?.memberActualPayamount,
          form: 'money',
          unit: t(...yuan),
        },
        { text: t('StoreSalesPerformance', '店铺销售业绩'), value: sums?.actualPayamount },
        { text: t('billCount2', '单数'), value: sums?.billCount },
        { text: t('newMemberQty', '新增会员数'), value: sums?.addMemberCount },
        { text: t('memberBuyers', '消费会员数'), value: sums?.memberCountForPayamount },
        { text: t('customerUnitPrice', '客单价'), value: sums?.customerUnitPrice, form: 'money' },
        { text: t('jointRate', '连带率'), value: sums?.jointSalesRatio },
      ],
    },
    charts: [
      {
        method: 'MemberSalesByWeek',
        title: ['memberSales', '会员销售'],
        unit: yuan,
        optionOf: (weeks, t) =>
          chartOf(
            weeks.map(weekName),
            [
              {
                name: t('StoreSalesPerformance', '店铺销售业绩'),
                values: values(weeks, 'actualPayamount'),
                kind: 'column',
                color: '#06c991',
              },
              {
                name: t('MemberSalesPerformance', '会员销售业绩'),
                values: values(weeks, 'memberActualPayamount'),
                kind: 'column',
                color: '#8a56f6',
              },
              {
                name: t('MemberPayamountRatio', '会员销售占比'),
                values: values(weeks, 'memberSalesRatio'),
                isRate: true,
                color: '#f26403',
              },
            ],
            thousands,
          ),
      },
      {
        method: 'AddMemberSalesByWeek',
        title: ['newMemberQty', '新增会员数'],
        optionOf: (weeks, t) =>
          chartOf(
            weeks.map(weekName),
            [
              {
                name: t('newMemberQty', '新增会员数'),
                values: values(weeks, 'addMemberCount'),
                kind: 'column',
                color: '#06c991',
              },
              {
                name: t('ConsumerMembersIncreaseNumber', '新增有消费会员数'),
                values: values(weeks, 'addPayMemberCount'),
                kind: 'column',
                color: '#8a56f6',
              },
              {
                name: t('NewConsumerMembersProportion', '新增有消费会员占比'),
                values: values(weeks, 'addPayMemberProportion'),
                isRate: true,
                color: '#f26403',
              },
            ],
            wholeNumbers,
          ),
      },
    ],
  },
} satisfies Record<string, ShopPage>

export type ShopPageName = keyof typeof records
export const shopPages: Record<ShopPageName, ShopPage> = records
