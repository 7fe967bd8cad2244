import { mustHaveMenu } from '../engine/menus'
import { shopsAsked } from '../book/requestedShops'
import { dayOf, dayText, momentOf } from '../world/clock'
import { amountOf as amountOfExpenses, expensesOf } from '../book/expenses'
import { costOf } from '../book/goods'
import { billCodeOf, salesOf } from '../book/sales'
import type { Sale } from '../book/sale'
import type { Branch } from '../world/branches'
import { eachSale, sumOf } from '../book/sums'
import { quotient, yuan } from '../book/ratios'
import { paged, refuse, type Method, type Request } from '../service'
import type { World } from '../world'
import { shopAsked } from './requestedShop'
import { deductedOn, partnerOf } from './partner'
import { monthAsked, monthsOf } from './settlement'

const page = 'dailypaymentStatement'
/** The fee of the service is five percent; payments cost 0.6 percent. */
const feeOf = (amount: number) => Math.round(amount * 0.05)
const payCostOf = (amount: number) => Math.round(amount * 0.006)

/** Splits a deducted amount over a day's bills or lines. The last one takes the rest of the rounding. */
function splitOver(deducted: number, amounts: number[]) {
  const total = amounts.reduce((sum, amount) => sum + amount, 0)
  let [sum, deductedSoFar] = [0, 0]
  return amounts.map((amount) => {
    const before = deductedSoFar
    deductedSoFar = total ? Math.round((deducted * (sum += amount)) / total) : 0
    return deductedSoFar - before
  })
}

/** A day is settled after a week. */
const settledAfter = 7
function dayOfShop(world: World, shop: Branch, day: number) {
  const sales = salesOf(world, shop, day)
  const [amount, goods, fee] = [amountOf, costOfSale, feeOfSale].map((of) =>
    sales.reduce((sum, sale) => sum + of(sale), 0),
  )
  const isPaid = day < dayOf(Date.now()) - settledAfter
  const deducted = deductedOn(world, shop, day)
  return {
    id: day * 1000 + shop.id,
    day,
    bills: sales.length,
    amount,
    goods,
    fee,
    deducted,
    paidGoods: isPaid ? goods : Math.min(goods, deducted),
    paidFee: isPaid ? fee : 0,
    isPaid,
  }
}
function daysAsked(request: Request) {
  const { input, world } = request
  mustHaveMenu(request, page)
  const shop = shopAsked(request, input.shopIds)
  const [from, until] = [momentOf(input.actDateTimeStart), momentOf(input.actDateTimeEnd)]
  if (!(from <= until)) refuse('日期不正确')
  const last = Math.min(dayOf(until), dayOf(Date.now()))
  const days = Array.from({ length: Math.max(0, last - dayOf(from) + 1) }, (_, index) =>
    dayOfShop(world, shop, last - index),
  ).filter(({ bills }) => bills)
  const status = Number(input.splitAccountStatus)
  return status ? days.filter(({ isPaid }) => isPaid === (status === 2)) : days
}
const findDay = (request: Request) => {
  mustHaveMenu(request, page)
  const id = Number(request.input.id)
  const shop = shopAsked(request, id % 1000)
  return { shop, day: dayOfShop(request.world, shop, Math.floor(id / 1000)) }
}
const amountOf = ({ lines }: Sale) => lines.reduce((sum, { amount }) => sum + amount, 0)
/** Calculated piece by piece, so that bill, day and month have the same sum. */
const feeOfSale = ({ lines }: Sale) => lines.reduce((sum, { amount }) => sum + feeOf(amount), 0)
const costOfSale = ({ lines }: Sale) => lines.reduce((sum, { sku, qty }) => sum + costOf(sku) * qty, 0)

export const paymentCalls: Record<string, Method> = {
  GetAll: (request) =>
    paged(
      daysAsked(request).map((day) => ({
        id: day.id,
        billCode: `HK${dayText(day.day).replaceAll('-', '')}${day.id % 1000}`,
        actDateTime: `${dayText(day.day)}T00:00:00`,
        splitAccountStatus: day.isPaid ? 2 : 1,
        splitAccountStatusName: day.isPaid ? '已结算' : '未结算',
        goodsPaymentAmount: yuan(day.goods),
        serverAmount: yuan(day.fee),
        remainingPayableGoodsPaymentAmount: yuan(day.goods - day.paidGoods),
        remainingPayableServerAmount: yuan(day.fee - day.paidFee),
      })),
      request.input,
    ),
  GetAllTatol(request) {
    const days = daysAsked(request)
    const sum = (field: 'goods' | 'fee' | 'paidGoods' | 'paidFee') => days.reduce((all, one) => all + one[field], 0)
    return {
      shopGoodsPaymentBalance: 0,
      shopServerBalance: 0,
      remainingPayableGoodsPaymentAmount: yuan(sum('goods') - sum('paidGoods')),
      remainingPayableServerAmount: yuan(sum('fee') - sum('paidFee')),
      goodsPaymentSumAmount: yuan(sum('goods')),
      serverSumAmount: yuan(sum('fee')),
      paidGoodsPaymentAmount: yuan(sum('paidGoods')),
      paidServerAmount: yuan(sum('paidFee')),
    }
  },
  GetGoodsPaymentDtl(request) {
    const { shop, day } = findDay(request)
    const code = `FZ${dayText(day.day).replaceAll('-', '')}${shop.id}`
    const sales = salesOf(request.world, shop, day.day)
    const deducted = splitOver(day.deducted, sales.map(amountOf))
    return {
      shopName: shop.shopName,
      posList: sales.map((sale, index) => {
        const [amount, cost] = [amountOf(sale), costOfSale(sale)]
        return {
          posCode: billCodeOf(sale),
          billType: sale.isReturn ? 2 : 1,
          billTypeName: sale.isReturn ? '退货' : '销售',
          memberName: sale.memberId ? '会员' : '',
          qty: sale.lines.reduce((all, { qty }) => all + qty, 0),
          actualAmount: yuan(amount),
          goodsPayment: yuan(cost),
          grossProfit: yuan(amount - cost),
          serviceAmount: yuan(feeOfSale(sale)),
          preDepositDeduction: yuan(deducted[index]),
          goodsPaymentPayable: yuan(cost - deducted[index]),
        }
      }),
      profitsharingList: [
        {
          billCode: code,
          profitsharingStatus: day.isPaid ? 2 : 1,
          profitsharingStatusName: day.isPaid ? '已分账' : '未分账',
          profitsharingTypeName: '日结分账',
          profitsharingDate: day.isPaid ? `${dayText(day.day + settledAfter)}T00:00:00` : '',
          receivable: yuan(day.amount - day.goods - day.fee),
          goodsPayment: yuan(day.goods),
          serviceAmount: yuan(day.fee),
          paidGoodsPayment: yuan(day.paidGoods),
          paidServiceAmount: yuan(day.paidFee),
          surplusGoodsPayment: yuan(day.goods - day.paidGoods),
          surplusServiceAmount: yuan(day.fee - day.paidFee),
          remark: '',
        },
      ],
    }
  },
  GetGoodsPaymentDtlDtl(request) {
    mustHaveMenu(request, page)
    const code = String(request.input.posCode)
    // Calculated bills aren't stored, so each day of the last weeks is searched for the one with this code.
    const today = dayOf(Date.now())
    for (const shop of shopsOfUser(request))
      for (let day = today; day > today - 62; day--) {
        const sales = salesOf(request.world, shop, day)
        const saleIndex = sales.findIndex((one) => billCodeOf(one) === code)
        if (saleIndex < 0) continue
        const { lines } = sales[saleIndex]
        const billDeduction = splitOver(deductedOn(request.world, shop, day), sales.map(amountOf))[saleIndex]
        const deducted = splitOver(
          billDeduction,
          lines.map(({ amount }) => amount),
        )
        return lines.map(({ sku, qty, amount }, index) => ({
          productName: sku.productName,
          productCode: sku.productCode,
          productSpec: sku.specName,
          actualAmount: yuan(amount),
          serviceAmount: yuan(feeOf(amount)),
          supplyCost: yuan(costOf(sku) * qty),
          preDepositDeduction: yuan(deducted[index]),
          actualPayamount: yuan(costOf(sku) * qty - deducted[index]),
          grossProfit: yuan(amount - costOf(sku) * qty),
        }))
      }
    return []
  },
  /** Some days were corrected after they had been paid. */
  GetGoodsPaymentVarianceAdj(request) {
    const { shop, day } = findDay(request)
    if (!day.isPaid || day.day % 5) return []
    return [
      {
        billCode: `TZ${dayText(day.day).replaceAll('-', '')}${shop.id}`,
        adjustAmount: -12.5,
        remark: '供货价更正',
        createdBy: '张文',
        createdTime: `${dayText(day.day + 8)}T10:00:00`,
        checkTime: `${dayText(day.day + 9)}T10:00:00`,
      },
    ]
  },
}
const shopsOfUser = ({ user, world }: Request) => shopsAsked({ user, world, input: {} })

/** The profit of partners, who get two thirds of it. */
export const partnerProfitCalls: Record<string, Method> = {
  GetAppMonthData: (request) => monthsOf(shopAsked(request, request.input.shopId)),
  GetPartnerProfit(request) {
    const shop = shopAsked(request, request.input.shopId)
    // Refuses shops without a partner.
    partnerOf(shop)
    const { span } = monthAsked(request)
    const { amount, cost } = sumOf(request.world, { shops: [shop], ...span })
    const costs = expensesOf(request.world, [shop], span)
    const costsAmount = amountOfExpenses(costs)
    let fee = 0
    eachSale(request.world, { shops: [shop], ...span }, (sale) => void (fee += feeOfSale(sale)))
    const payCost = payCostOf(amount)
    const expenses = fee + payCost + costsAmount
    const settlement = amount - cost - expenses
    const partnerProfit = Math.round(settlement * 0.66)
    return {
      amount: yuan(amount),
      grossProfit: yuan(amount - cost),
      grossMargin: quotient(amount - cost, amount),
      serviceAmount: yuan(fee),
      shopRegistrationAmount: yuan(costsAmount),
      paymentCost: yuan(payCost),
      totalExpenseAmount: yuan(expenses),
      settlementAmount: yuan(settlement),
      partnerNetProfitAmount: yuan(partnerProfit),
      partnerNetProfitRate: quotient(partnerProfit, amount),
      settlementAmountDto: [
        { expenseItemName: '合伙人所得', amount: yuan(partnerProfit) },
        { expenseItemName: '公司所得', amount: yuan(settlement - partnerProfit) },
      ],
      shopRegisterAmountDto: costs.map(({ itemName, amount: cost }) => ({
        expenseItemName: itemName,
        amortizedAmount: yuan(cost),
      })),
    }
  },
}
