import type { World } from '../world'
import { dateOf, dayAt, dayOf, lastDate } from '../world/clock'
import type { Branch } from '../world/branches'
import type { Span } from './spans'

export interface Expense {
  itemName: string
  className: string
  /** In cents. */
  amount: number
}
export interface Month {
  shop: Branch
  year: number
  /** 1 to 12. */
  month: number
}

/** A closed shop pays its rent until the lease ends, at most for a year. */
const leaseDays = 365

/** The usual costs of a shop, by its size and its staff. The online shop pays for its platform. */
function usualExpenses({ shop, year, month }: Month): Expense[] {
  const [firstDay, lastDay] = [dayAt(year, month, 1), dayAt(year, month, lastDate(year, month))]
  if (firstDay > dayOf(Date.now()) || lastDay < shop.opened || firstDay >= shop.closed + leaseDays) return []
  const rent: Expense = shop.isOnline
    ? { itemName: '平台服务费', className: '租赁费用', amount: 6_800_050 }
    : { itemName: '店铺租金', className: '租赁费用', amount: shop.size * (27_000 + ((shop.id * 7) % 9) * 2_500) + 50 }
  if (firstDay >= shop.closed) return [rent]
  return [
    rent,
    { itemName: '店员工资', className: '人工费用', amount: Math.max(2, shop.clerks.length) * 738_000 },
    { itemName: '水电物业', className: '物业费用', amount: shop.size * 5_280 + 1_315 },
    { itemName: '装修摊销', className: '装修费用', amount: shop.size * 6_500 },
  ]
}

/** The expenses of each month by the code of their bill; "" stands for the usual costs. All reports read this table. */
const expenseTable = (world: Pick<World, 'keep'>) =>
  world.keep('expenses', () => new Map<string, Map<string, Expense[]>>())
function entriesOf(world: Pick<World, 'keep'>, month: Month) {
  const key = [month.shop.id, month.year, month.month].join('/')
  const entries = expenseTable(world).get(key) ?? new Map([['', usualExpenses(month)]])
  expenseTable(world).set(key, entries)
  return entries
}
/** All expenses of a shop's month, even if the month isn't over. */
export const expensesOfMonth = (world: Pick<World, 'keep'>, month: Month) =>
  [...entriesOf(world, month).values()].flat()

/** Books the expenses of a bill, replacing what the same bill had booked earlier. An empty list removes them. */
export function bookExpenses(world: Pick<World, 'keep'>, month: Month, billCode: string, expenses: Expense[]) {
  entriesOf(world, month).set(billCode, expenses)
}

/** In the current month the usual costs grow day by day. Expenses from bills count in full from the first day. */
function upToNow({ year, month }: Month, [code, expenses]: [string, Expense[]]) {
  const today = dateOf()
  if (code || today.year !== year || today.month !== month) return expenses
  const part = today.date / lastDate(year, month)
  return expenses.map((expense) => ({ ...expense, amount: Math.round(expense.amount * part) }))
}

/** The expenses of shops in the months that begin in a period. */
export function expensesOf(world: Pick<World, 'keep'>, shops: Iterable<Branch>, { from, until }: Span): Expense[] {
  const expenses: Expense[] = []
  const lastDay = dayOf(until)
  for (let day = dayOf(from); day <= lastDay;) {
    const { year, month, date } = dateOf(day)
    if (date === 1)
      for (const shop of new Set(shops)) {
        const shopMonth = { shop, year, month }
        expenses.push(...[...entriesOf(world, shopMonth)].flatMap((entry) => upToNow(shopMonth, entry)))
      }
    day += lastDate(year, month) - date + 1
  }
  return expenses
}
export const amountOf = (expenses: Expense[]) => expenses.reduce((sum, { amount }) => sum + amount, 0)
