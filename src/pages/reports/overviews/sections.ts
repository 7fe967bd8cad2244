import type { Text, Translate } from '@/api'
import { AMONTDECIMAL, FLOAT_CALC } from '@/common'
import { pageAddress } from '@/platform'
import { biAddress, biBounds, dateTypeIdOf, type BiQuestion } from '@/reports/bi'
import type { SalesOfShopTypes } from '@/reports/question'
import type { Figure } from '@/reports/shown'

export interface Section {
  /** The module that the user needs to see the section. It is also sent with the request. */
  route: string
  isForAll?: boolean
  title: Text
  method: string
  moreFields?: object
  /** The present state, whatever the period. */
  hasNoPeriod?: boolean
  /** Each section has its own type of answer, and knows how to read it. */
  figures: (answer: never, t: Translate, question: BiQuestion) => Figure[]
  /** The page that a tap opens. */
  page?: (question: BiQuestion) => string
}

interface PhysicalShops {
  averagePerformance?: number
  totalCount?: number
  /** The shops whose goods have cost more than an amount. */
  countForValue?: number
  proportion?: number
  topPerformance?: number
  topPerformanceShopName?: string
  footPerformance?: number
  footPerformanceShopName?: string
}
interface Targets {
  totalPayAmount?: number
  targetPayAmount?: number
  completionRate?: number
}
interface Effects {
  humanEffect?: number
  flatEffect?: number
  employeeNum?: number
}

const page = (name: string) => (question: BiQuestion) => biAddress(`/pages/BI/${name}/${name}`, question)
const yuan = (t: Translate) => t('element', '元')

/** For longer periods amounts are shown in thousands. */
function inThousands(amount: unknown) {
  const text = AMONTDECIMAL(FLOAT_CALC.divide(Number(amount ?? 0), 1000))
  return Number(text) ? text : 0
}
const withShopName = (text: string, shop?: string) => (shop ? `${text}（${shop}）` : text)

export const sections: Section[] = [
  {
    isForAll: true,
    route: 'pages/BI/index/index',
    title: ['salesByShopType', '各类店铺销售额'],
    method: 'SalesAmountForShopType',
    figures(sums: SalesOfShopTypes | undefined, t, { days, isDay }) {
      const isLong = !isDay && dateTypeIdOf(days) === 2
      const amount = (value?: number) => (sums && isLong ? inThousands(value) : value)
      const unit = isLong ? t('thousandYuan', '千元') : yuan(t)
      const total =
        sums &&
        [sums.directAmount, sums.franchiseAmount, sums.onlineAmount].reduce<number>(
          (sum, part) => FLOAT_CALC.add(sum, part ?? 0),
          0,
        )
      const parts = [
        [t('total', '合计'), total],
        [t('directShops', '直营店'), sums?.directAmount],
        [t('franchiseShops', '加盟店'), sums?.franchiseAmount],
        [t('onlineShop', '线上店'), sums?.onlineAmount],
      ] as const
      return parts.map(([text, value], index) => ({
        text,
        value: amount(value),
        form: 'amount',
        ...(!index && { unit }),
      }))
    },
  },
  {
    route: 'BI_PhysicalStores',
    title: ['physicalStores', '实体门店'],
    method: 'PhysicalShopData',
    moreFields: { settlementGoodsAmount: 2000 },
    page: page('storeDetails'),
    figures: (shops: PhysicalShops | undefined, t) => [
      { text: t('AverageStorePerformance', '店铺平均业绩'), value: shops?.averagePerformance, unit: yuan(t) },
      { text: t('ShopCount', '店铺数量'), value: shops?.totalCount },
      { text: t('SupplyPrice2000StoresNum', '供货价大于2000门店数量'), value: shops?.countForValue },
      {
        text: t('SupplyPrice2000StoresProportion', '供货价大于2000门店占比'),
        value: shops?.proportion,
        form: 'percent',
      },
      {
        text: withShopName(t('HighestPerformanceSingleStore', '单店最高业绩'), shops?.topPerformanceShopName),
        value: shops?.topPerformance,
      },
      {
        text: withShopName(t('MinimumPerformanceSingleStore', '单店最低业绩'), shops?.footPerformanceShopName),
        value: shops?.footPerformance,
      },
    ],
  },
  {
    route: 'BI_StoreObjectives',
    title: ['storeTargets', '门店目标'],
    method: 'SearchSalesTarget',
    page: page('SalesStatus'),
    figures: (sums: Targets | undefined, t) => [
      {
        text: t('CompletionValue', '完成值'),
        value: sums && AMONTDECIMAL(sums.totalPayAmount ?? 0, 2, 2),
        form: 'amount',
        unit: yuan(t),
      },
      {
        text: t('saleTarget', '销售目标'),
        value: sums && AMONTDECIMAL(sums.targetPayAmount ?? 0, 2, 2),
        form: 'amount',
      },
      { text: t('achievement', '达成率'), value: sums && (sums.completionRate ?? null), form: 'percent' },
    ],
  },
  {
    route: 'StoreEffect_humanEffect',
    title: ['storeAndHumanEffect', '店效人效'],
    method: 'SearchHumanEffect',
    page: page('shopperEfficiency'),
    figures: (sums: Effects | undefined, t) => [
      { text: t('humanEffect', '人效'), value: sums?.humanEffect, form: 'amount', unit: yuan(t) },
      { text: t('effect', '坪效'), value: sums?.flatEffect, form: 'amount' },
      { text: t('employeeNum', '店员数'), value: sums?.employeeNum },
    ],
  },
]

export const bodyOf = (
  { route, moreFields, hasNoPeriod }: Pick<Section, 'route' | 'moreFields' | 'hasNoPeriod'>,
  { ouIds, days }: BiQuestion,
) => ({ ouIds, ...(!hasNoPeriod && biBounds(days)), ...moreFields, route })

/** These names are assumed. With other names, 0 shops of each kind are shown. */
export interface ShopsByKind {
  businessCount?: number
  decorateCount?: number
  closeCount?: number
}
/** The kinds of shops, by their numbers: open, being set up, and closed. */
export const shopKinds: { id: number; text: Text; field: keyof ShopsByKind }[] = [
  { id: 1, text: ['businessStores', '营业门店'], field: 'businessCount' },
  { id: 2, text: ['decoratingStores', '装修门店'], field: 'decorateCount' },
  { id: 3, text: ['closedStores', '关闭门店'], field: 'closeCount' },
]
export const shopsOfKindAddress = (id: number, { ouIds, ouName, days }: BiQuestion) =>
  pageAddress('/pages/BI/commodityAll/commodityAll', { id, ouIds, ouName, ...biBounds(days) })
