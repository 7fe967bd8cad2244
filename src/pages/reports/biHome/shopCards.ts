import type { Text, Translate } from '@/api'
import type { Figure } from '@/reports/shown'

export interface ShopCard {
  title: Text
  method: string
  moreFields?: object
  /** The page that a tap opens. */
  page: string
  /**
   * Most important first; their labels are shown before the answer arrives. Each card has its own type of answer, and knows
   * how to read it.
   */
  figures: (answer: never, t: Translate) => Figure[]
}

interface Sales {
  totalAmount?: number
  customerUnitPrice?: number
  averageUnitPrice?: number
}
interface Target {
  completionRate?: number
  performanceAmount?: number
  curSaleTarget?: number
  curMonthSaleTarget?: number
}
interface MemberSales {
  memberActualPayamount?: number
  addMemberCount?: number
  memberCountForPayamount?: number
  jointSalesRatio?: number
}
interface Takings {
  totalPayamount?: number
  payTypeList?: { payName: string; payamount: number }[] | null
}
interface Returns {
  returnAmount?: number
  returnQty?: number
  returnRate?: number
  memberReturnRate?: number
}
interface Effects {
  humanEffect?: number
  flatEffect?: number
  employeeNum?: number
  sellingAreaSize?: number
}
/** The first row is the stock itself, not a movement. */
interface StockMove {
  name?: string
  language: string
  qty: number
}
interface Best {
  employeeName?: string
  productName?: string
  payamount?: number
}

const yuan = (t: Translate) => t('element', '元')
const bestOnly = { isTop: true, skipCount: 0, maxResultCount: 1 }

/** The cards of a shop's dashboard. Each loads by itself. */
export const shopCards: ShopCard[] = [
  {
    title: ['salesSummary', '销售汇总'],
    method: 'SalesSummaryDetails',
    page: '/pages/BI/totalSales/totalSales',
    figures: (sums: Sales | undefined, t) => [
      { text: t('payamount2', '销售额'), value: sums?.totalAmount, form: 'money', unit: yuan(t) },
      { text: t('customerUnitPrice', '客单价'), value: sums?.customerUnitPrice, form: 'money' },
      { text: t('AverageUnitPrice1', '平均单价'), value: sums?.averageUnitPrice, form: 'money' },
    ],
  },
  {
    title: ['saleTarget', '销售目标'],
    method: 'ShopTargetHomeTotal',
    page: '/pages/BI/SalesTarget/SalesTarget',
    figures: (sums: Target | undefined, t) => [
      { text: t('achievement', '达成率'), value: sums?.completionRate, form: 'percent' },
      { text: t('CompletionValue', '完成值'), value: sums?.performanceAmount, form: 'money' },
      { text: t('targetOfPeriod', '期间目标'), value: sums?.curSaleTarget, form: 'money' },
      { text: t('targetOfMonth', '本月目标'), value: sums?.curMonthSaleTarget, form: 'money' },
    ],
  },
  {
    title: ['memberSales', '会员销售'],
    method: 'MemberSalesTotal',
    page: '/pages/BI/MemberSales/MemberSales',
    figures: (sums: MemberSales | undefined, t) => [
      {
        text: t('MemberSalesPerformance', '会员销售业绩'),
        value: sums?.memberActualPayamount,
        form: 'money',
        unit: yuan(t),
      },
      { text: t('newMemberQty', '新增会员数'), value: sums?.addMemberCount },
      { text: t('memberBuyers', '消费会员数'), value: sums?.memberCountForPayamount },
      { text: t('jointRate', '连带率'), value: sums?.jointSalesRatio },
    ],
  },
  {
    title: ['takings', '收款'],
    method: 'PayTypeTotal',
    page: '/pages/BI/AmountCollected/AmountCollected',
    figures: (sums: Takings | undefined, t) => [
      { text: t('totalTakings', '实收合计'), value: sums?.totalPayamount, form: 'money', unit: yuan(t) },
      ...(sums?.payTypeList ?? []).map((row): Figure => ({
        text: row.payName,
        value: row.payamount,
        form: 'money',
      })),
    ],
  },
  {
    title: ['returnGoods', '退货'],
    method: 'ReturnGoodsTotalStore',
    page: '/pages/BI/returnGoods/returnGoods',
    figures: (sums: Returns | undefined, t) => [
      { text: t('ReturnAmount1', '退货额'), value: sums?.returnAmount, form: 'money', unit: yuan(t) },
      { text: t('ReturnQuantity', '退货量'), value: sums?.returnQty },
      { text: t('returnRate', '退货率'), value: sums?.returnRate, form: 'percent' },
      { text: t('memberReturnRate', '会员退货率'), value: sums?.memberReturnRate, form: 'percent' },
    ],
  },
  {
    title: ['efficiency', '店效'],
    method: 'SearchStoreEffectiveness',
    page: '/pages/BI/StoreEnergy/StoreEnergy',
    figures: (sums: Effects | undefined, t) => [
      { text: t('humanEffect', '人效'), value: sums?.humanEffect, form: 'money', unit: yuan(t) },
      { text: t('effect', '坪效'), value: sums?.flatEffect, form: 'money' },
      { text: t('employeeNum', '店员数'), value: sums?.employeeNum },
      { text: t('sellingAreaSize', '营业面积'), value: sums?.sellingAreaSize, unit: 'm²' },
    ],
  },
  {
    title: ['Inventory', '库存'],
    method: 'InventorySurvey',
    page: '/pages/BI/Purchaseinventory/Purchaseinventory',
    figures: (rows: StockMove[] | null | undefined, t) => {
      const [stock, ...moves] = rows ?? []
      return [
        { text: t('QuantityGoods', '货品数量'), value: rows && (stock?.qty ?? 0), unit: t('piece', '件') },
        ...moves
          .map((row): Figure => ({ text: t(row.language, row.name ?? ''), value: row.qty }))
          .filter(({ text }) => text)
          .slice(0, 3),
      ]
    },
  },
  {
    title: ['bestClerk', '最佳店员'],
    method: 'EmployyeDetailsList',
    moreFields: bestOnly,
    page: '/pages/BI/ClerkRanking/ClerkRanking',
    figures: (rows: Best[] | null | undefined, t) => [
      {
        text: rows ? (rows[0]?.employeeName ?? t('nobodyYet', '暂无')) : '-',
        value: rows && (rows[0]?.payamount ?? null),
        form: 'money',
      },
    ],
  },
  {
    title: ['bestProduct', '最佳商品'],
    method: 'ProductSalesList',
    moreFields: bestOnly,
    page: '/pages/BI/shopcommodity/shopcommodity',
    figures: (rows: Best[] | null | undefined, t) => [
      {
        text: rows ? (rows[0]?.productName ?? t('nobodyYet', '暂无')) : '-',
        value: rows && (rows[0]?.payamount ?? null),
        form: 'money',
      },
    ],
  },
]
