import { mustHaveMenu } from '../engine/menus'
import { dateOf, dayAt, dayOf, lastDate, startOf } from '../world/clock'
import { expensesOfMonth } from '../book/expenses'
import { firstBookDay, type Branch } from '../world/branches'
import { refuse, type Fields, type Request } from '../service'
import { shopAsked } from './requestedShop'
import { expenseItems } from './expenseItems'
import { expenseBills, reviewExpenses } from './expenses'

const page = 'Monthlyexpensestatement'
const reviewPage = 'scExpenseSettlementMonthManagement'

/** The months in which a shop was open, by year, the last one first. */
export function monthsOf({ opened, closed }: Branch) {
  const now = dateOf(dayOf(Date.now()))
  const monthsByYear = new Map<number, number[]>()
  for (let { year, month } = now; dayAt(year, month, lastDate(year, month)) >= Math.max(opened, firstBookDay());) {
    if (dayAt(year, month, 1) < closed) monthsByYear.set(year, [...(monthsByYear.get(year) ?? []), month])
    ;[year, month] = month === 1 ? [year - 1, 12] : [year, month - 1]
  }
  return [...monthsByYear].map(([year, node]) => ({ date: String(year), node }))
}
export function monthAsked({ input }: Pick<Request, 'input'>) {
  const [, year, month] = (/^(\d{4})\/(\d{1,2})\//.exec(String(input.dateTime)) ?? refuse('月份不正确')).map(Number)
  const [first, last] = [dayAt(year, month, 1), dayAt(year, month, lastDate(year, month))]
  const now = dateOf(dayOf(Date.now()))
  return {
    year,
    month,
    span: { from: startOf(first), until: startOf(last + 1) - 1 },
    isPast: year * 12 + month < now.year * 12 + now.month,
  }
}

function months(request: Request) {
  mustHaveMenu(request, page)
  return monthsOf(shopAsked(request, request.input.shopId))
}

/** The months over which a payment is spread: decoration over five years, rent over a quarter. */
const periods: Record<string, number> = { 装修摊销: 60, 店铺租金: 3, 平台服务费: 3 }

function month(request: Request) {
  const { input, world } = request
  mustHaveMenu(request, page)
  const shop = shopAsked(request, input.shopId)
  const { year, month: number, isPast } = monthAsked(request)
  const usualCosts = expensesOfMonth(world, { shop, year, month: number }).filter(
    ({ itemName }) => !expenseItems.some((item) => item.itemName === itemName),
  )
  const bill = expenseBills(world).find((one) => one.shopId === shop.id && one.year === year && one.month === number)
  const status = isPast ? 2 : 1
  const paidOf = (amount: number) => (isPast ? amount : 0)

  const amortized = usualCosts
    .filter(({ itemName }) => periods[itemName])
    .map(({ itemName, amount }) => {
      const monthCount = periods[itemName]
      const monthsDone = ((year * 12 + number - 1) % monthCount) + 1
      return {
        expenseItemName: itemName,
        currentAmortizedAmount: amount / 100,
        paidAmount: paidOf(amount) / 100,
        totalAmortizationAmount: (amount * monthCount) / 100,
        amortizationPeriod: monthCount,
        amortizedAmount: (amount * monthsDone) / 100,
        amortizedPeriod: monthsDone,
        surplusAmortizationAmount: (amount * (monthCount - monthsDone)) / 100,
        surplusAmortizationPeriod: monthCount - monthsDone,
        settlementStatus: status,
      }
    })
  return {
    shopId: shop.id,
    shopName: shop.shopName,
    shopTotalAmortizationAmount:
      amortized.reduce((sum, { currentAmortizedAmount }) => sum + currentAmortizedAmount * 100, 0) / 100,
    amortizationAmountDto: amortized,
    administrationAmountDto: usualCosts
      .filter(({ itemName }) => !periods[itemName])
      .map(({ itemName, amount }) => ({
        expenseItemName: itemName,
        amortizedAmount: amount / 100,
        paidAmount: paidOf(amount) / 100,
        settlementStatus: status,
      })),
    shopRegisterAmountDto: (bill?.dtls ?? []).map((line: Fields) => ({
      id: bill!.id,
      status: bill!.status,
      expenseItemName: line.expenseItemSubjectName,
      amount: line.expenseAmount,
      amortizedAmount: line.expenseAmount,
      paidAmount: bill!.status === 4 ? paidOf(line.expenseAmount) : 0,
    })),
  }
}

export const settlementCalls = {
  GetAppMonthData: months,
  GetAppMonthList: month,
  Audit: (request: Request) => reviewExpenses(request, 'Audit', { key: reviewPage, from: [0, 1, 3] }),
  AntiAudit: (request: Request) => reviewExpenses(request, 'AntiAudit', { key: reviewPage }),
}
