// Answers 单店分析.
import type { Fields, Request } from '../service'
import { pictureOf } from '../world/goodsPictures'
import { shopsAsked, spanAsked } from './requestedShops'
import { dateOf, dayOf, dayText as text } from '../world/clock'
import { seriesOf } from './goods'
import { newMembers } from './members'
import { payTypes, paymentsOf } from './payments'
import { billCodeOf } from './sales'
import { clerkOf, type Sale, type SoldLine } from './sale'
import { inventorySurvey, shelf } from './shopStock'
import type { Branch } from '../world/branches'
import { days, elapsedDays, earlier, stepOf, weeksIn, type Span } from './spans'
import { eachSale, sumOf, Sums, sumsBy } from './sums'
import { monthlyTarget, targetOf } from './targets'
import { discountOf, growth, perBill, perPiece, piecesOfBill, quotient, yuan } from './ratios'

/** The requested shop and period. */
function questionOf(request: Request) {
  const span = spanAsked(request.input, 'dateTimeStart', 'dateTimeEnd')
  return { shops: shopsAsked(request), ...span }
}
const percent = (part: number, whole: number) => quotient(part * 100, whole, 2)
const bounds = ({ from, until }: Span) => [dayOf(from), dayOf(until)] as const
const pageOf = <Row>(rows: Row[], { skipCount = 0, maxResultCount = 25 }: Fields) =>
  rows.slice(Number(skipCount), Number(skipCount) + Number(maxResultCount))

/** The weeks that have begun. */
const weeksGone = (span: Span) => weeksIn(...bounds(span)).filter(({ from }) => from <= Date.now())
/** A row for each week, with dates as the charts need them. */
const byWeek = <Row extends object>(request: Request, row: (sums: Sums, week: Span, shops: Branch[]) => Row) => {
  const { shops, from, until } = questionOf(request)
  return weeksGone({ from, until }).map((week) => ({
    dateTimeStart: text(dayOf(week.from)).slice(5),
    dateTimeEnd: text(dayOf(week.until)).slice(5),
    ...row(sumOf(request.world, { shops, ...week }), week, shops),
  }))
}
const byDay = <Row extends object>(request: Request, row: (sums: Sums, day: number, shops: Branch[]) => Row) => {
  const { shops, from, until } = questionOf(request)
  return pageOf(elapsedDays({ from, until }), request.input).map((day) => ({
    dateTime: text(day),
    ...row(sumOf(request.world, { shops, ...days(day, day) }), day, shops),
  }))
}

export function salesSummary(request: Request) {
  const question = questionOf(request)
  const sums = sumOf(request.world, question)
  const sumsBefore = sumOf(request.world, { shops: question.shops, ...earlier(question, stepOf(question)) })
  return {
    totalAmount: yuan(sums.amount),
    customerUnitPrice: perBill(sums),
    averageUnitPrice: perPiece(sums),
    billCount: sums.bills,
    qty: sums.qty,
    jointRate: piecesOfBill(sums),
    qoqRate: growth(sums.amount, sumsBefore.amount),
  }
}

export function targetSummary(request: Request) {
  const question = questionOf(request)
  const target = targetOf(request.world, question.shops, ...bounds(question))
  const { amount } = sumOf(request.world, question)
  const { year, month } = dateOf(dayOf(Date.now()))
  return {
    completionRate: percent(amount, target),
    performanceAmount: yuan(amount),
    curSaleTarget: yuan(target),
    curMonthSaleTarget: yuan(
      question.shops.reduce((sum, shop) => sum + monthlyTarget(request.world, shop, year, month), 0),
    ),
  }
}

export function returnSummary(request: Request) {
  const question = questionOf(request)
  const sums = sumOf(request.world, question)
  const members = sumOf(request.world, { ...question, only: ({ memberId }) => !!memberId })
  return {
    returnAmount: yuan(sums.returnAmount),
    returnQty: sums.returnQty,
    returnBillCount: sums.returnBills,
    returnRate: percent(sums.returnAmount, sums.amount + sums.returnAmount),
    memberReturnRate: percent(members.returnAmount, members.amount + members.returnAmount),
  }
}

export const payTypeTotal = (request: Request) => payTypes(request.world, questionOf(request))

/** The bills with this kind of payment, the latest first. */
export function receipts(request: Request) {
  const type = Number(request.input.payTypeid)
  const bills: { billDate: string; billCode: string; payamount: number }[] = []
  eachSale(request.world, questionOf(request), (sale) => {
    const amount = paymentsOf(sale).reduce((sum, [payTypeId, paid]) => sum + (payTypeId === type ? paid : 0), 0)
    if (amount)
      bills.push({ billDate: new Date(sale.at).toISOString(), billCode: billCodeOf(sale), payamount: yuan(amount) })
  })
  return pageOf(
    bills.sort((one, other) => (one.billDate < other.billDate ? 1 : -1)),
    request.input,
  )
}

export const inventory = (request: Request) =>
  questionOf(request)
    .shops.slice(0, 1)
    .flatMap((shop) => inventorySurvey(request.world, shop, spanAsked(request.input, 'dateTimeStart', 'dateTimeEnd')))

const floor = (shops: Branch[]) => shops.reduce((sum, { size }) => sum + size, 0)
const staff = (shops: Branch[]) => shops.reduce((sum, { clerks }) => sum + clerks.length, 0)
const effects = ({ amount }: Sums, shops: Branch[]) => ({
  flatEffect: quotient(yuan(amount), floor(shops), 2),
  humanEffect: quotient(yuan(amount), staff(shops), 2),
})

export function effectiveness(request: Request) {
  const question = questionOf(request)
  const sums = sumOf(request.world, question)
  const countKinds = (keyOf: (line: SoldLine) => number) =>
    sumsBy(request.world, question, (_sale, line) => keyOf(line)).size
  return {
    payAmount: yuan(sums.amount),
    sellingAreaSize: floor(question.shops),
    employeeNum: staff(question.shops),
    ...effects(sums, question.shops),
    brandCount: countKinds(({ sku }) => sku.brandId),
    categoryCount: countKinds(({ sku }) => sku.categoryId),
  }
}
export const effectsByWeek = (request: Request) => byWeek(request, (sums, _week, shops) => effects(sums, shops))

/** Sales by brand or category, largest first. */
export const salesBy = (field: 'brandName' | 'categoryName') => (request: Request) => {
  const question = questionOf(request)
  const { amount: totalAmount } = sumOf(request.world, question)
  return [...sumsBy(request.world, question, (_sale, { sku }) => sku[field])]
    .sort(([, one], [, other]) => other.amount - one.amount)
    .map(([name, { amount, qty }]) => ({
      [field]: name,
      qty,
      actualPayamount: yuan(amount),
      proportion: percent(amount, totalAmount),
    }))
}

export function memberSummary(request: Request) {
  const question = questionOf(request)
  const sums = sumOf(request.world, question)
  const only = ({ memberId }: Sale) => !!memberId
  const memberSums = sumOf(request.world, { ...question, only })
  const buyers = sumsBy(request.world, { ...question, only }, ({ memberId }) => memberId)
  return {
    actualPayamount: yuan(sums.amount),
    memberActualPayamount: yuan(sums.memberAmount),
    memberCountForPayamount: buyers.size,
    addMemberCount: newMembers(request.world, question.shops, question),
    billCount: memberSums.bills,
    customerUnitPrice: perBill(memberSums),
    jointSalesRatio: quotient(memberSums.qty, memberSums.bills, 2),
  }
}
export const membersByWeek = (request: Request) =>
  byWeek(request, ({ amount, memberAmount }) => ({
    actualPayamount: yuan(amount),
    memberActualPayamount: yuan(memberAmount),
    memberSalesRatio: percent(memberAmount, amount),
  }))
export const newMembersByWeek = (request: Request) =>
  byWeek(request, (sums, week, shops) => {
    const addMemberCount = newMembers(request.world, shops, week)
    return {
      addMemberCount,
      addPayMemberCount: sums.newMembers,
      addPayMemberProportion: percent(sums.newMembers, addMemberCount),
    }
  })

export const salesByWeek = (request: Request) => byWeek(request, ({ amount }) => ({ performanceAmount: yuan(amount) }))
export const salesByDay = (request: Request) =>
  byDay(request, (sums) => ({
    qty: sums.qty,
    actualPayamount: yuan(sums.amount),
    customerUnitPrice: perBill(sums),
    billCount: sums.bills,
    jointRate: quotient(sums.qty, sums.bills, 2),
  }))
export const returnsByWeek = (request: Request) =>
  byWeek(request, ({ returnAmount }) => ({ returnAmount: -yuan(returnAmount) }))
export const returnsByDay = (request: Request) =>
  byDay(request, (sums) => ({
    qty: sums.qty,
    payamount: yuan(sums.amount),
    returnQty: sums.returnQty,
    returnAmount: yuan(sums.returnAmount),
    returnBillCount: sums.returnBills,
  }))
export const targetsByDay = (request: Request) =>
  byDay(request, ({ amount }, day, shops) => {
    const target = targetOf(request.world, shops, day, day)
    return { targetPayAmount: yuan(target), totalPayAmount: yuan(amount), completionRate: percent(amount, target) }
  })

/** The members' targets are parts of the sales target. */
export function targets(request: Request) {
  const { shops, from, until: end } = questionOf(request)
  const targetOfKind = (kind: number) => yuan(targetOf(request.world, shops, dayOf(from), dayOf(end), { kind }))
  const target = targetOfKind(1)
  const members = Math.round(target / 1500)
  return {
    saleTarget: target,
    memberSaleTarget: targetOfKind(2),
    newMemberSaleTarget: targetOfKind(3),
    memberRebuyTarget: targetOfKind(4),
    newMemberSaleRatioTarget: 12,
    memberRebuyRatioTarget: 33,
    memberTarget: members,
    fanTarget: members * 2,
    inspectionTarget: shops.length * 2,
  }
}

const largestFirst = <Key>(sums: Map<Key, Sums>) => [...sums].sort(([, one], [, other]) => other.amount - one.amount)

/** Sales by clerk. Those without a clerk have their own row. */
export function clerks(request: Request) {
  const question = questionOf(request)
  const names = new Map(question.shops.flatMap((shop) => shop.clerks.map(({ id, employeeName }) => [id, employeeName])))
  return pageOf(largestFirst(sumsBy(request.world, question, clerkOf)), request.input).map(([id, sums]) => ({
    employeeId: id,
    employeeName: names.get(id) ?? (id ? '已离职' : '未指定店员'),
    payamount: yuan(sums.amount),
    performanceAmount: yuan(sums.amount),
    billCount: sums.bills,
    qty: sums.qty,
    customerUnitPrice: perBill(sums),
    jointRate: quotient(sums.qty, sums.bills, 2),
    continuousOrderRate: percent(sums.severalBills, sums.bills),
  }))
}

/** Sold products, largest first, with what is left of them. */
export function products(request: Request) {
  const question = questionOf(request)
  const qtyByProduct = new Map<number, number>()
  for (const shop of question.shops)
    for (const { sku, qty } of shelf(request.world, shop))
      qtyByProduct.set(sku.productId, (qtyByProduct.get(sku.productId) ?? 0) + qty)
  const skus = new Map<number, SoldLine['sku']>()
  const sums = sumsBy(request.world, question, (_sale, { sku }) => {
    skus.set(sku.productId, sku)
    return sku.productId
  })
  return pageOf(largestFirst(sums), request.input).map(([productId, productSums]) => {
    const { productCode, productName, retailPrice, brandName, categoryName, basProductPropertyRpcDtos } =
      skus.get(productId)!
    const invQty = qtyByProduct.get(productId) ?? 0
    return {
      productId,
      productCode,
      productName,
      picImage: pictureOf(productId),
      retailPrice,
      brandName,
      categoryName,
      qty: productSums.qty,
      invQty,
      payamount: yuan(productSums.amount),
      inventorySalesRatio: quotient(invQty, productSums.qty, 2),
      averageDiscount: quotient(discountOf(productSums) * 100, 100, 2),
      averageUnitPrice: perPiece(productSums),
      seriesName: seriesOf({ productId }).seriesName,
      itemName: '',
      modelName: '',
      yearName: '2026',
      seasonName: basProductPropertyRpcDtos[0]?.propertyValueName ?? '',
    }
  })
}
