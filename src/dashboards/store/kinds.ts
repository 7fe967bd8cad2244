import type { Text, Translate } from '@/api'
import type { SoldMilk } from '../assumed'
import { openChainPage } from '@/chain'

type Figure = number | string | null | undefined
export type Record1 = Partial<Record<string, Figure>>

/** The employee or the shop whose figures they are. The id is sent as a single value, not as a list. */
export type StoreQuestion = { OuIds: (number | string)[] } & (
  | { EmployeeIds: number | string }
  | { ShopIds: number | string }
)

/** A figure with the value it is compared with. */
export interface Compared {
  title: string
  one: Figure
  two?: { caption: string; value: Figure; isRate?: boolean }
  three?: { caption: string; value: Figure }
}

const periods: [span: Text, period: string][] = [
  [['onToDay', '今日'], 'today'],
  [['thisMonth', '本月'], 'month'],
  [['theYear', '本年'], 'year'],
]

export interface StoreKind {
  /** The part of the data warehouse that answers. */
  area: 'employee' | 'shop'
  /** The requests that must say that they come from the home page. */
  marked: string[]
  /** The value beside each figure: its label, and the end of its field's name after the period. */
  beside: Record<
    'sale' | 'target' | 'commission',
    {
      caption: Text
      field: (period: string, Period: string) => string
      isRate?: boolean
      third?: { caption: Text; field: (period: string) => string }
    }
  >
  /** The group with which the categories are compared. */
  compared: { field: string; name: Text }
  /** The columns of the core goods. */
  goods: [title: Text, field: keyof SoldMilk][]
  /** The chain's pages behind the figures. */
  open: {
    performance: (period: number, who: StoreQuestion) => unknown
    commission: (period: number, who: StoreQuestion) => unknown
    members: (place: number, who: StoreQuestion) => unknown
    penetration?: (who: StoreQuestion) => unknown
    chances: (place: number, who: StoreQuestion) => unknown
  }
}

const shopOf = (who: StoreQuestion) => ({ ouId: who.OuIds[0], userId: 'ShopIds' in who ? who.ShopIds : undefined })
/**
 * Customers who are expecting, and customers who have bought too little. On an employee's dashboard, each of these groups has
 * a separate page.
 */
const [expecting, tooLittle] = [
  [2, 3],
  [4, 5],
]

export const storeKinds: Record<'employee' | 'manager', StoreKind> = {
  employee: {
    area: 'employee',
    marked: ['memberChance'],
    beside: {
      sale: {
        caption: ['rankInOu', '组织排名:'],
        field: (period) => `${period}OuRanking`,
        third: { caption: ['rankInGroup', '集团排名:'], field: (period) => `${period}GroupRanking` },
      },
      target: { caption: ['reachedRate', '达成率:'], field: (period) => `${period}Rate`, isRate: true },
      commission: { caption: ['rankInOu', '组织排名:'], field: (period) => `${period}OuRanking` },
    },
    compared: { field: 'ouInfiltrationFirst', name: ['bestOfOu', '组织第一'] },
    goods: [
      [['productName', '品名'], 'productName'],
      [['onToDay', '今日'], 'todayQty'],
      [['thisMonth', '本月'], 'monthQty'],
      [['theYear', '本年'], 'yearQty'],
      [['newCustomers', '新客'], 'newcustomerQty'],
    ],
    open: {
      performance: (fromAppPage) => openChainPage('personalPerformance', { fromAppPage }),
      commission: (fromAppPage) => openChainPage('personalCommission', { fromAppPage }),
      members: (fromAppPage) => openChainPage('memberDetails', { fromAppPage }),
      chances(place) {
        if (expecting.includes(place)) return openChainPage('memberDeliveryFollow', { fromAppPage: 'kivoHome' })
        return tooLittle.includes(place)
          ? openChainPage('newCustomerFollow', { fromAppPage: 1 })
          : openChainPage('memberDetails', { fromAppPage: place })
      },
    },
  },
  manager: {
    area: 'shop',
    marked: ['infiltration', 'memberData', 'memberChance'],
    beside: {
      sale: { caption: ['yoyIs', '同比:'], field: (_period, Period) => `yoy${Period}Amount`, isRate: true },
      target: { caption: ['reachedRate', '达成率:'], field: (period) => `${period}Rate`, isRate: true },
      commission: { caption: ['shareOfSales', '营收占比:'], field: (period) => `${period}Proportion`, isRate: true },
    },
    compared: { field: 'ouInfiltration', name: ['thisOu', '本组织'] },
    goods: [
      [['productName', '品名'], 'productName'],
      [['thisMonth', '本月'], 'monthQty'],
      [['theYear', '本年'], 'yearQty'],
    ],
    open: {
      performance: (fromAppPage, who) => openChainPage('storePerformance', { fromAppPage, ...shopOf(who) }),
      commission: (fromAppPage, who) => openChainPage('storeCommission', { fromAppPage, ...shopOf(who) }),
      members: (_place, who) => openChainPage('memberDataShoppingGuide', shopOf(who)),
      penetration: (who) => openChainPage('categoryPenetrationRate', shopOf(who)),
      chances: (place, who) =>
        expecting.includes(place)
          ? openChainPage('memberDeliveryFollow', {
              fromAppPage: 'kivoHome',
              role: 'storeManager',
              contactCode: shopOf(who).userId,
            })
          : openChainPage('storeMemberDetails', { fromAppPage: place, userId: shopOf(who).userId }),
    },
  },
}

const groups: [name: Text, group: 'sale' | 'target' | 'commission'][] = [
  [['salesReports', '销售'], 'sale'],
  [['target', '目标'], 'target'],
  [['commission', '佣金'], 'commission'],
]
export type Performance = Partial<Record<(typeof groups)[number][1], Record1>>

/** Sales, targets and commission, each for today, the month and the year. */
export function performanceCards(t: Translate, { beside }: StoreKind, figures?: Performance) {
  return groups.map(([name, group]) =>
    periods.map(([span, period]): Compared => {
      const { caption, field, isRate, third } = beside[group]
      const row = figures?.[group]
      const Period = period[0].toUpperCase() + period.slice(1)
      return {
        title: t('amountOfSpan', '{0}{1}(元)', t(...span), t(...name)),
        one: row?.[`${period}${group === 'target' ? 'Target' : 'Amount'}`],
        two: { caption: t(...caption), value: row?.[field(period, Period)], isRate },
        ...(third && { three: { caption: t(...third.caption), value: row?.[third.field(period)] } }),
      }
    }),
  )
}

/** The figures about members. A rate below its limit is red. */
const memberFigures: [title: Text, field: string, limit?: number][] = [
  [['buyingMembers', '消费会员数'], 'saleVipNum'],
  [['newMembers', '新会员数'], 'newVipNum'],
  [['yearOfMember', '会员年贡献'], 'vipYearSale'],
  [['membersShare', '会销比'], 'vipSaleRatio', 90],
  [['birthdaysRight', '生日准确率'], 'vipAccuracy', 80],
  [['weComAdded', '企微添加率'], 'vipBinding', 80],
  [['cardsActive', '会员卡激活率'], 'isActivate', 80],
]
export const memberCards = (t: Translate, figures: Record1 = {}) =>
  memberFigures.map(([title, field, limit]) => ({
    title: t(...title),
    one: figures[field],
    best: figures[`${field}First`],
    isRate: !!limit,
    isLow: !!limit && isKnown(figures[field]) && Number(figures[field]) < limit,
  }))
export const memberLimits = (t: Translate) =>
  memberFigures.flatMap(([title, , limit]) =>
    limit ? [{ title: `${t(...title)}：`, content: t('redBelow', '低于{0}%显示为红色', limit) }] : [],
  )

const people: Text = ['unitPeople', '人']
const chances: [title: Text, one: string, two?: [caption: Text, unit: Text, field: string]][] = [
  [['milkNotFetched', '奶粉寄存超时未取'], 'milkTimeoutCount', [['shareIs', '占比:'], ['', '%'], 'milkTimeoutRate']],
  [
    ['birthdaysThisWeek', '本周生日会员'],
    'weekBirthday',
    [['birthdaysThisMonth', '本月生日:'], people, 'monthBirthday'],
  ],
  [['expecting', '孕妈'], 'pregnantMom'],
  [['dueSoon', '(近90天)临产期'], 'deliveryPeriod'],
  [['coreNotActive', '核心未有效'], 'coreInvalid'],
  [['coreNoBigOrder', '核心未大单'], 'coreNoBigBill'],
]
export const chanceCards = (t: Translate, figures: Record1 = {}) =>
  chances.map(([title, one, two]) => ({
    title: t(...title),
    one: withUnit(figures[one], t(...people)),
    two: two && `${t(...two[0])}${withUnit(figures[two[2]], t(...two[1]))}`,
  }))

const isKnown = (value: Figure) => value !== undefined && value !== null && value !== '' && value !== '-'
/** Only a known value other than 0 gets a unit. */
export const withUnit = (value: Figure, unit: string) => (isKnown(value) ? `${value}${Number(value) ? unit : ''}` : '-')
