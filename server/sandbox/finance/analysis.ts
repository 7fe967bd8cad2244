import { mustHaveMenu } from '../engine/menus'
import { companyName } from '../world/organisations'
import { shopsAsked } from '../book/requestedShops'
import { dateOf } from '../world/clock'
import { partsByClerk, type Sale } from '../book/sale'
import { eachSale } from '../book/sums'
import { yuan } from '../book/ratios'
import { commissionOf, isSettled, momentOr } from '../guider/commissions'
import { amountOf } from '../guider/soldBills'
import { paged, type Method, type Request } from '../service'

/** Earnings in cents or points, settled and open. */
interface Earned {
  settled: number
  open: number
}
/** Two activities: clerks get a share of all sales, and for sales to members an extra share and points. */
const share = {
  sales: commissionOf,
  members: (sale: Sale) => (sale.memberId ? Math.round(amountOf(sale) * 0.005) : 0),
  points: (sale: Sale) => (sale.memberId ? Math.round(amountOf(sale) / 1000) : 0),
}

/** Whose earnings: an organisation's, a shop's, or an employee's. */
type Level = 0 | 1 | 2
const keyOf = ({ shop, clerkId }: Sale, level: Level) =>
  level === 0 ? `${shop.ouId}` : level === 1 ? `${shop.ouId}/${shop.id}` : `${shop.ouId}/${shop.id}/${clerkId}`

function earningsOf(request: Request, level: Level, kinds: (keyof typeof share)[]) {
  const { input, world } = request
  const shops = shopsAsked(request)
  const rows = new Map<string, Record<string, Earned>>()
  const span = {
    from: momentOr(input.startDate ?? input.startTime, 0),
    until: Math.min(Date.now(), momentOr(input.endDate ?? input.endTime, Date.now()) + 999),
  }
  const add = (sale: Sale) => {
    if (!sale.clerkId) return
    const key = keyOf(sale, level)
    const sums = rows.get(key) ?? Object.fromEntries(kinds.map((kind) => [kind, { settled: 0, open: 0 }]))
    rows.set(key, sums)
    for (const kind of kinds) sums[kind][isSettled(sale) ? 'settled' : 'open'] += share[kind](sale)
  }
  eachSale(world, { shops, ...span }, (sale) => partsByClerk(sale).forEach(add))
  return [...rows].map(([key, sums]) => {
    const [ouId, shopId, clerkId] = key.split('/').map(Number)
    const shop = shops.find(({ id }) => id === shopId)
    return {
      names: {
        ouName: companyName(ouId),
        ...(shop && { shopName: shop.shopName }),
        ...(clerkId && { employeeName: shop?.clerks.find(({ id }) => id === clerkId)?.employeeName ?? '已离职' }),
      },
      sums,
    }
  })
}
const sumOf = (rows: ReturnType<typeof earningsOf>, kind: string) =>
  rows.reduce((all, { sums }) => ({ settled: all.settled + sums[kind].settled, open: all.open + sums[kind].open }), {
    settled: 0,
    open: 0,
  })
const thisYear = () => dateOf().year
const activity = (id: number, tacticName: string, amount: number, more = {}) => ({
  tacticId: id,
  tacticName,
  effectiveStart: `${thisYear()}-01-01T00:00:00`,
  effectiveEnd: `${thisYear()}-12-31T00:00:00`,
  commissionAmount: yuan(amount),
  ...more,
})

const commissions = (request: Request) => {
  mustHaveMenu(request, 'commissionanalysis')
  return sumOf(earningsOf(request, 0, ['sales']), 'sales')
}
export const commissionCalls: Record<string, Method> = {
  GetActivityCommissionType(request) {
    const { settled, open } = commissions(request)
    const total = settled + open
    return {
      sumCommissionAmount: yuan(total),
      daybCommissionAmount: yuan(settled),
      estimateCommissionAmount: yuan(open),
      dtl: total ? [{ commissionTypeid: 0, commissionTypeName: '商品', commissionAmount: yuan(total) }] : [],
      tacticList: [activity(1, '门店销售提成', total)],
    }
  },
  GetActivityTacticCommission(request) {
    const { settled, open } = commissions(request)
    return { tacticList: [activity(1, '门店销售提成', settled + open)], tacticNum: 1 }
  },
}
export const commissionRanks: Method = (request) => {
  mustHaveMenu(request, 'commissionanalysis')
  const rows = earningsOf(request, Number(request.input.rankType) as Level, ['sales']).map(
    ({ names, sums: { sales } }) => ({
      ...names,
      daybCommissionAmount: yuan(sales.settled),
      estimateCommissionAmount: yuan(sales.open),
      sumCommissionAmount: yuan(sales.settled + sales.open),
    }),
  )
  const { items, totalCount } = paged(
    rows.sort((one, other) => other.sumCommissionAmount - one.sumCommissionAmount),
    request.input,
  )
  return { dtl: items, count: totalCount, activityDescription: '按销售额的 2% 计算，退货扣回。', ouSumNum: 6, ouNum: 6 }
}

export const incentiveCalls: Record<string, Method> = {
  GetAppSumData(request) {
    mustHaveMenu(request, 'incentiveAnalysis')
    const rows = earningsOf(request, 0, ['members', 'points'])
    const [money, points] = [sumOf(rows, 'members'), sumOf(rows, 'points')]
    const total = money.settled + money.open
    return {
      integralAmountSettlement: points.settled,
      integralAmountEstimated: points.open,
      commissionAmountSettlement: yuan(money.settled),
      commissionAmountEstimated: yuan(money.open),
      commissionAmount: yuan(total),
      rateCommissionAmount: { integralAmount: points.settled + points.open, commissionAmount: yuan(total) },
      activities: [activity(2, '会员服务激励', total, { grantModeName: '积分 + 佣金' })],
    }
  },
  GetAppDtlData(request) {
    mustHaveMenu(request, 'incentiveAnalysis')
    const rows = earningsOf(request, (Number(request.input.type) - 1) as Level, ['members', 'points']).map(
      ({ names, sums: { members, points } }) => ({
        ...names,
        integralAmountSettlement: points.settled,
        integralAmountEstimated: points.open,
        commissionAmountSettlement: yuan(members.settled),
        commissionAmountEstimated: yuan(members.open),
      }),
    )
    return paged(
      rows.sort(
        (one, other) =>
          other.commissionAmountSettlement +
          other.commissionAmountEstimated -
          one.commissionAmountSettlement -
          one.commissionAmountEstimated,
      ),
      request.input,
    )
  },
  GetAppRptDtlOuActivity: () => ({
    activityDescription: '会员消费每 10 元计 1 积分，另按会员销售额的 0.5% 发放佣金。',
    ouCount: 6,
    signUpOuCount: 6,
  }),
}
