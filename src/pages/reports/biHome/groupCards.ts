import type { Text, Translate } from '@/api'
import { FLOAT_CALC } from '@/common'
import { biAddress, biBounds, dateTypeOf, type BiQuestion } from '@/reports/bi'
import type { SalesOfShopTypes } from '@/reports/question'
import type { Figure } from '@/reports/shown'

export interface GroupCard {
  /** The module that is needed to see the card. */
  module: string
  title: Text
  method: string
  /** The back end's name for the right to see the card. */
  route: string
  moreFields?: (question: BiQuestion) => object
  /** Each card has its own type of answer, and knows how to read it. */
  figures: (answer: never, t: Translate) => Figure[]
  /** The page that a tap opens. */
  page: (question: BiQuestion) => string
  /** Further cards that use the same answer. */
  furtherCards?: Pick<GroupCard, 'title' | 'figures' | 'page'>[]
}

const flagship = 'BossFlagshipManagement'
const plate = 'BossExclusivePlateManagement'
const unit = (t: Translate) => t('element', '元')
const page =
  (route: string, asObject = false) =>
  (question: BiQuestion) =>
    biAddress(`/pages/BI/${route}/${route}`, question, asObject)

/** `retailBillCount`, `retailQty` and `wholesaleAmount` are assumed names. If the service uses other names, these cards show "-". */
interface Profile {
  totalAmount?: number
  retailAmount?: number
  retailBillCount?: number
  retailQty?: number
  qoqRate?: number | null
  wholesaleAmount?: number
  invQty?: number
  invAmount?: number
}
interface MemberProfile {
  memberActualPayamount?: number
  memberSalesRatio?: number
  addMemberCount?: number
}
interface Champion {
  name?: string
  payamount?: number
  qty?: number
}

const champion = (module: string, title: Text, method: string, opens: GroupCard['page']): GroupCard => ({
  module,
  title,
  method: `${plate}/${method}`,
  route: module,
  moreFields: () => ({ searchTypeId: 0 }),
  page: opens,
  figures: (best: Champion | undefined, t) => [
    {
      text: best ? best.name || t('nobodyYet', '暂无') : '-',
      value: best && (best.payamount ?? null),
      form: 'money',
      unit: unit(t),
    },
    { text: t('saleQty', '销售数量'), value: best && (best.qty ?? null) },
  ],
})

/** The cards with the company's figures, in their order. The channels have a separate card. */
export const groupCards: GroupCard[] = [
  {
    module: 'BIoverview',
    title: ['grossSales', '总销售'],
    method: `${flagship}/SearchFlagShipProfile`,
    route: 'seOverview',
    page: page('seGrossSales'),
    figures: (sums: Profile | undefined, t) => [
      { text: t('Payamount1', '总销售额'), value: sums?.totalAmount, form: 'money', unit: unit(t) },
    ],
    furtherCards: [
      {
        title: ['retailOverview', '零售概况'],
        page: page('seRetail'),
        figures: (sums: Profile | undefined, t) => [
          { text: t('payamount2', '销售额'), value: sums?.retailAmount, form: 'money', unit: unit(t) },
          { text: t('ringRatio', '环比'), value: sums && (sums.qoqRate ?? null), form: 'rate' },
          { text: t('billCount2', '单数'), value: sums?.retailBillCount },
          { text: t('saleQty', '销售数量'), value: sums?.retailQty },
        ],
      },
      {
        title: ['WholesaleSale', '批销'],
        page: page('seWholesaleSales'),
        figures: (sums: Profile | undefined, t) => [
          { text: t('orderedAmount', '订单金额'), value: sums?.wholesaleAmount, form: 'money', unit: unit(t) },
        ],
      },
      {
        title: ['Inventory', '库存'],
        page: page('invStrucAnalysis'),
        figures: (sums: Profile | undefined, t) => [
          { text: t('inventoryQuantity', '库存数量'), value: sums?.invQty, unit: t('piece', '件') },
          { text: t('retailAmounts', '零售金额'), value: sums?.invAmount, form: 'money' },
        ],
      },
    ],
  },
  {
    module: 'WholeStoreSales',
    title: ['WholeStoreSales', '全店铺销售额'],
    method: `${plate}/SalesAmountForShopType`,
    route: 'pages/BI/index/index',
    moreFields: () => ({ shopId: 0 }),
    page: page('comprehensiveAnalysis'),
    figures: (sums: SalesOfShopTypes | undefined, t) => [
      {
        text: t('total', '合计'),
        value:
          sums &&
          FLOAT_CALC.add(FLOAT_CALC.add(sums.directAmount ?? 0, sums.franchiseAmount ?? 0), sums.onlineAmount ?? 0),
        form: 'amount',
        unit: unit(t),
      },
      { text: t('directShops', '直营店'), value: sums?.directAmount, form: 'amount' },
      { text: t('franchiseShops', '加盟店'), value: sums?.franchiseAmount, form: 'amount' },
      { text: t('onlineShop', '线上店'), value: sums?.onlineAmount, form: 'amount' },
    ],
  },
  {
    module: 'BImember',
    title: ['CRM', '会员'],
    method: `${plate}/SearchMemberProfile`,
    route: 'memberDetails',
    page: page('memberDetails', true),
    figures: (sums: MemberProfile | undefined, t) => [
      {
        text: t('MemberSalesPerformance', '会员销售业绩'),
        value: sums?.memberActualPayamount,
        form: 'money',
        unit: unit(t),
      },
      { text: t('MemberPayamountRatio', '会员销售占比'), value: sums?.memberSalesRatio, form: 'percent' },
      { text: t('newMemberQty', '新增会员数'), value: sums?.addMemberCount },
    ],
  },
  champion('BI_TheaterRanking', ['bestArea', '最佳业务地区'], 'ChampionListForOp', page('businessRanking')),
  champion('BI_StoreRanking', ['bestShop', '最佳门店'], 'ChampionListForShop', page('RankingStore', true)),
  champion('BI_ProductRanking', ['bestProduct', '最佳商品'], 'ChampionListForProduct', page('productRanking')),
  champion('BI_ShoppingGuideRanking', ['bestClerk', '最佳店员'], 'ChampionListForEmployye', page('clerk')),
]

/** The wholesale channels by class of goods: sold, and paid. */
export const channels = {
  module: 'ChannelSales',
  method: `${plate}/ChannelSalesSummary`,
  route: 'channelPages',
  moreFields: (question: BiQuestion) => ({ shopId: 0, dateType: dateTypeOf(question.days) }),
}

export const asked = (question: BiQuestion, { route, moreFields }: Pick<GroupCard, 'route' | 'moreFields'>) => ({
  ouIds: question.ouIds,
  ...biBounds(question.days),
  route,
  ...moreFields?.(question),
})
