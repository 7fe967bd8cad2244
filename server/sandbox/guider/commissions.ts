import { dateOf, dayAt, dayOf, momentOf, startOf } from '../world/clock'
import { billCodeOf } from '../book/sales'
import { partsByClerk, type Sale } from '../book/sale'
import { branches } from '../world/branches'
import { eachSale } from '../book/sums'
import { rowsOf } from '../engine/lines'
import { yuan } from '../book/ratios'
import { paged, refuse, type Fields, type Request } from '../service'
import type { World } from '../world'
import type { Employee } from '../world/employees'
import { employeeOf, guideOf } from './guides'
import { amountOf, salesOfGuide } from './soldBills'

/** The guide gets two percent. For returned goods the commission is subtracted again. */
export const commissionOf = (sale: Sale) => Math.round(amountOf(sale) * 0.02)
/** After so many days nothing can be returned any more, and the commission is settled. */
const settledAfter = 7
export const isSettled = ({ at }: Sale) => at < startOf(dayOf(Date.now()) - settledAfter)
const totalCommission = (sales: Sale[]) => sales.reduce((sum, sale) => sum + commissionOf(sale), 0)

interface Withdrawal {
  billCode: string
  /** In cents. */
  amount: number
  requestedAt: number
  /** 1 on its way, 2 paid, 3 refused. */
  status: 1 | 2 | 3
  remark: string
}
const day = 86_400_000
/** Three past withdrawals, each a third of what the guide had at that time. */
const withdrawalsOf = (world: World, guide: Employee) => {
  const withdrawalsByGuide = world.keep('withdrawals', () => new Map<number, Withdrawal[]>())
  const makeWithdrawal = (daysAgo: number, number: number, status: 2 | 3, remark = ''): Withdrawal => ({
    billCode: `TX${guide.id}${number}`,
    amount: Math.floor(totalCommission(salesOfGuide(world, guide, 0, Date.now() - daysAgo * day)) / 300) * 100,
    requestedAt: Date.now() - (daysAgo - 8) * day,
    status,
    remark,
  })
  if (!withdrawalsByGuide.has(guide.id))
    withdrawalsByGuide.set(
      guide.id,
      [makeWithdrawal(30, 3, 3, '银行卡信息有误'), makeWithdrawal(60, 2, 2), makeWithdrawal(120, 1, 2)].filter(
        ({ amount }) => amount > 0,
      ),
    )
  return withdrawalsByGuide.get(guide.id)!
}

/** The guide's commissions, settled and open, and what can still be paid out. */
function accountOf(world: World, guide: Employee) {
  const sales = salesOfGuide(world, guide)
  const settled = totalCommission(sales.filter(isSettled))
  const sum = (...states: number[]) =>
    withdrawalsOf(world, guide)
      .filter(({ status }) => states.includes(status))
      .reduce((all, { amount }) => all + amount, 0)
  return {
    sales,
    settled,
    open: totalCommission(sales) - settled,
    cashed: sum(2),
    available: Math.max(0, settled - sum(1, 2)),
  }
}

function soldFigures(sales: Sale[]) {
  const returns = sales.filter(({ isReturn }) => isReturn)
  const sold = sales.filter(({ isReturn }) => !isReturn)
  const sum = (some: Sale[]) => yuan(some.reduce((all, sale) => all + amountOf(sale), 0))
  return {
    billAmount: sum(sold),
    paymentOrders: sold.length,
    billAmountForRefundOrders: Math.abs(sum(returns)),
    refundOrders: returns.length,
    numberOfCustomers: new Set(sold.map(({ memberId }) => memberId).filter(Boolean)).size,
  }
}

export function totals(request: Request) {
  const { sales, settled, open, cashed, available } = accountOf(request.world, guideOf(request))
  return {
    billData: soldFigures(sales),
    settlementAmount: yuan(available),
    withdrawAmount: yuan(available),
    estimatedAmount: yuan(open),
    estimatedAmountTotal: yuan(settled + open),
    totalSettlementAmount: yuan(settled),
    cashedAmount: yuan(cashed),
  }
}

export const momentOr = (text: unknown, otherwise: number) => (text ? momentOf(text) : otherwise)
const salesAsked = (request: Request, from = 'startTime', until = 'endTime', guide = guideOf(request)) =>
  salesOfGuide(request.world, guide, momentOr(request.input[from], 0), momentOr(request.input[until], Date.now()) + 999)

export function commissionOfPeriod(request: Request) {
  const sales = salesAsked(request)
  return {
    billData: soldFigures(sales),
    estimatedAmount: yuan(totalCommission(sales.filter((sale) => !isSettled(sale)))),
    accumulateAmount: yuan(totalCommission(sales)),
  }
}

/** The figures over time, by days or by months. With `isTotal` each value includes those before it. */
export function commissionOverTime(request: Request) {
  const { input } = request
  const salesByDate = new Map<string, Sale[]>()
  const local = (at: number) => new Date(at + 8 * 3_600_000).toISOString().slice(0, input.byMonth ? 7 : 10)
  const [from, until] = [momentOr(input.startTime, 0), momentOr(input.endTime, Date.now())]
  for (let at = from; at <= until; at += day) salesByDate.set(local(at), [])
  salesByDate.set(local(until), [])
  for (const sale of salesAsked(request)) salesByDate.get(local(sale.at))?.push(sale)
  const earlierSales = input.isTotal ? salesOfGuide(request.world, guideOf(request), 0, from - 1) : []
  let countedSales = earlierSales
  return [...salesByDate].map(([date, sales]) => {
    countedSales = input.isTotal ? [...countedSales, ...sales] : sales
    const { billAmount, paymentOrders, numberOfCustomers } = soldFigures(countedSales)
    return { date, estimatedAmount: yuan(totalCommission(countedSales)), billAmount, paymentOrders, numberOfCustomers }
  })
}

export function records(request: Request) {
  const { input } = request
  const isAsked = (sale: Sale) =>
    input.commissionSettlementFlag === '' || isSettled(sale) === input.commissionSettlementFlag
  return paged(
    salesAsked(request)
      .filter(isAsked)
      .map((sale) => ({
        billNo: billCodeOf(sale),
        assistantCommissionAmount: yuan(commissionOf(sale)),
        billTime: new Date(sale.at).toISOString(),
        commissionSettlementFlag: isSettled(sale),
        commissionOwnerTypeIdValue: '销售佣金',
      })),
    input,
  )
}

export function withdrawals(request: Request) {
  const found = withdrawalsOf(request.world, guideOf(request)).filter(
    ({ status }) => !request.input.withdrawalStatus || status === Number(request.input.withdrawalStatus),
  )
  return paged(
    found.map(({ billCode, amount, requestedAt, status, remark }) => ({
      billCode,
      withdrawAmount: yuan(amount),
      createdTime: new Date(requestedAt).toISOString(),
      withdrawalStatus: status,
      remark,
    })),
    request.input,
  )
}

export function withdraw(request: Request) {
  const guide = guideOf(request)
  const cents = Number(request.input.withdrawAmount) * 100
  if (!(cents > 0) || Math.abs(cents - Math.round(cents)) > 1e-6) refuse('提现金额不正确')
  if (Math.round(cents) > accountOf(request.world, guide).available) refuse('提现金额超过可提现金额')
  const all = withdrawalsOf(request.world, guide)
  const billCode = `TX${guide.id}${all.length + 1}`
  all.unshift({ billCode, amount: Math.round(cents), requestedAt: Date.now(), status: 1, remark: '' })
  return { billCode, createdTime: new Date().toISOString() }
}

const stages = [0, 20_000, 50_000, 100_000]
/** The rule by which commissions are calculated, with what was sold in this month. */
function tactics(world: World, guide: Employee) {
  const { year, month } = dateOf()
  const sales = salesOfGuide(world, guide, startOf(dayAt(year, month, 1)))
  const completed = yuan(sales.reduce((sum, sale) => sum + amountOf(sale), 0))
  const target = stages[stages.length - 1]
  return [
    {
      id: 1,
      tacticName: '门店销售提成',
      grantModeName: '按阶段',
      effectiveStart: new Date(Date.UTC(year, month - 1, 1)).toISOString(),
      effectiveEnd: new Date(Date.UTC(year, month, 0)).toISOString(),
      commissionAmount: yuan(totalCommission(sales)),
      byPerson: {
        isCompletionAmount: true,
        isCompletionRate: true,
        constraintType: 1,
        completionAmount: completed,
        completionRate: Math.round((completed / target) * 10_000) / 100,
        bypersonDtlList: stages.slice(1).map((end, index) => ({
          completionAmountStart: stages[index],
          completionAmountEnd: end,
          completionRateStart: (stages[index] / target) * 100,
          completionRateEnd: (end / target) * 100,
        })),
      },
    },
  ]
}

export function myCommission(request: Request) {
  const sales = salesAsked(request, 'startDate', 'endDate')
  const settled = totalCommission(sales.filter(isSettled))
  const [from, until] = [momentOr(request.input.startDate, 0), momentOr(request.input.endDate, Date.now()) + 999]
  const cashed = withdrawalsOf(request.world, guideOf(request)).reduce(
    (sum, { status, amount, requestedAt }) =>
      sum + (status === 2 && requestedAt >= from && requestedAt <= until ? amount : 0),
    0,
  )
  return {
    sumCommissionAmount: yuan(totalCommission(sales)),
    daybCommissionAmount: yuan(settled),
    estimateCommissionAmount: yuan(totalCommission(sales) - settled),
    cashedAmount: yuan(cashed),
    dtl: sales.length
      ? [{ commissionTypeid: 0, commissionTypeName: '商品', commissionAmount: yuan(totalCommission(sales)) }]
      : [],
    tacticList: tactics(request.world, guideOf(request)),
  }
}

/** All who sell in the guide's shops, the best first. */
export function ranks(request: Request) {
  const { world, input } = request
  const guide = guideOf(request)
  const askedShopIds = rowsOf(input.shopIds).map(Number)
  const shops = branches(world).filter(
    ({ id }) => guide.shopIds.includes(id) && (!askedShopIds.length || askedShopIds.includes(id)),
  )
  const sums = new Map(shops.flatMap(({ clerks }) => clerks.map(({ id }) => [id, 0])))
  eachSale(
    world,
    {
      shops,
      from: momentOr(input.startDate, 0),
      until: Math.min(Date.now(), momentOr(input.endDate, Date.now()) + 999),
    },
    (sale) => {
      for (const part of partsByClerk(sale))
        if (sums.has(part.clerkId)) sums.set(part.clerkId, sums.get(part.clerkId)! + commissionOf(part))
    },
  )
  const rows = [...sums]
    .sort(([, one], [, other]) => other - one)
    .map(([employeeId, sum], index) => ({
      rankNum: index + 1,
      employeeId,
      employeeName: employeeOf(world, employeeId)?.employeeName ?? '',
      ouId: guide.ouId,
      ouName: '示范零售',
      shopId: shops[0]?.id,
      shopName: shops[0]?.shopName,
      sumCommissionAmount: yuan(sum),
      daybCommissionAmount: 0,
      estimateCommissionAmount: 0,
      cashedAmount: 0,
    }))
  const shownRows = (input.employeeIds ?? []).length ? rows.filter(({ employeeId }) => employeeId === guide.id) : rows
  return {
    count: rows.length,
    employeeNum: rows.length,
    tacticName: tactics(world, guide).find(({ id }) => id === Number(input.tacticId))?.tacticName ?? '',
    shopNum: shops.length,
    ouNum: 1,
    ouSumNum: 1,
    activityDescription: '按销售额的 2% 计算，退货扣回。',
    dtl: shownRows.slice(0, Number(input.maxResultCount ?? 10)),
  }
}

export function flow(request: Request) {
  const { input } = request
  const isAsked = (sale: Sale) =>
    (!Number(input.type) || isSettled(sale) === (Number(input.type) === 2)) &&
    billCodeOf(sale).includes(input.billCode ?? '')
  const sales = ((input.commissionTypeids ?? [0]) as Fields[]).map(Number).includes(0)
    ? salesAsked(request, 'startDate', 'endDate').filter(isAsked)
    : []
  return paged(
    sales.map((sale) => ({
      billCode: billCodeOf(sale),
      billDate: new Date(sale.at).toISOString(),
      billAmount: yuan(amountOf(sale)),
      commissionAmount: yuan(commissionOf(sale)),
      commissionTypeName: '商品',
      isSettled: isSettled(sale),
    })),
    input,
  )
}

/** The open commissions of a manager's people, with the orders that they are from. */
export function teamCommission(request: Request) {
  const { world } = request
  const manager = guideOf(request)
  const teamSales = teamOf(world, manager)
    .flatMap((guide) =>
      salesAsked(request, 'startTime', 'endTime', { ...guide, shopIds: manager.shopIds }).map((sale) => ({
        guide,
        sale,
      })),
    )
    .sort((one, other) => other.sale.at - one.sale.at)
  const openSales = teamSales.filter(({ sale }) => !isSettled(sale))
  const sum = (some: typeof teamSales) => yuan(totalCommission(some.map(({ sale }) => sale)))
  return {
    estimatedAmount: sum(openSales),
    settlementAmount: sum(teamSales.filter(({ sale }) => isSettled(sale))),
    ...paged(
      openSales.map(({ guide, sale }, index) => ({
        id: index + 1,
        headimgUrl: '',
        nickName: guide.employeeName,
        num: yuan(commissionOf(sale)),
        remark: billCodeOf(sale),
        time: new Date(sale.at).toISOString(),
      })),
      request.input,
    ),
  }
}
/** The salespeople of the manager's first shop, without the manager. */
export function teamOf(world: World, manager: Employee) {
  const shop = branches(world).find(({ id }) => id === manager.shopIds[0])
  return (shop?.clerks ?? []).flatMap(({ id }) => (id !== manager.id && employeeOf(world, id)) || [])
}
