// Answers 销售明细.
import { refuse, type Fields, type Request } from '../service'
import { orders, type Order } from '../till/orders'
import { soldOrder } from '../till/returns'
import { saleTypeNames } from '../till/saleTypes'
import { paymentMethods } from '../till/tills'
import { fitting, like, pageOf } from '../engine/list'
import { total } from '../engine/views'
import { shopsAsked, spanAsked } from './requestedShops'
import { dayOf } from '../world/clock'
import { billCodeOf, salesOf } from './sales'
import type { Sale } from './sale'
import { branches } from '../world/branches'
import { eachSale } from './sums'
import { yuan } from './ratios'

const amountOf = ({ lines }: Sale) => yuan(lines.reduce((sum, { amount }) => sum + amount, 0))
/** The id of a bill: the id of its order, or a number made of shop, day and the bill's place in the day. */
const idOf = ({ order, shop, at, number }: Sale) => order?.id ?? (shop.id * 100_000 + dayOf(at)) * 1000 + number

/** A bill in the form of a till's order. */
function asOrder(sale: Sale): Order {
  if (sale.order) return sale.order
  const { shop, at, lines, clerkId, memberId, methodId, isReturn } = sale
  return {
    id: idOf(sale),
    billCode: billCodeOf(sale),
    billDate: new Date(at).toISOString(),
    shopID: shop.id,
    saleTypeId: isReturn ? 5 : 4,
    payamount: amountOf(sale),
    printCount: 1,
    employeeName: shop.clerks.find(({ id }) => id === clerkId)?.employeeName ?? '',
    memberName: memberId ? '会员' : '',
    mbCardCode: memberId ? `VIP${memberId}` : '',
    detailList: lines.map(({ sku, qty, amount }, index) => ({
      skuId: sku.skuId,
      productId: sku.productId,
      productCode: sku.productCode,
      seq: index + 1,
      qty,
      retailPrice: sku.retailPrice,
      payPrice: yuan(amount / qty),
      payamount: yuan(amount),
      saleTypeID: 4,
    })),
    scPayList: [{ paymentId: methodId, amount: amountOf(sale), seq: 1 }],
  }
}

const nameOf = ({ paymentId }: Fields) => paymentMethods.find(({ id }) => id === Number(paymentId))?.paymentName ?? ''

const searchFields: Record<string, string[]> = {
  memberCode: ['mbCardCode'],
  memberPhone: ['memberMobile'],
  smallTicketNo: ['smallTicketNo'],
  billCode: ['billCode'],
  seachKey: ['billCode', 'smallTicketNo', 'mbCardCode', 'memberMobile'],
}
const rules = Object.fromEntries(Object.entries(searchFields).map(([name, fields]) => [name, like(...fields)]))
const goodsFilterOf = (input: Fields) =>
  !input.productCode ||
  (({ lines }: Sale) => lines.some(({ sku }) => like('productCode', 'skuCode', 'barcode')(sku, input.productCode)))

function findSales(request: Request) {
  const { input, world } = request
  const goodsFilter = goodsFilterOf(input)
  const sales: Sale[] = []
  const channel = Number(input.onlineOrOffline)
  eachSale(
    world,
    {
      shops: shopsAsked(request).filter(({ isOnline }) => !channel || isOnline === (channel === 1)),
      ...spanAsked(input, 'billDateStart', 'billDateEnd'),
      ...(goodsFilter !== true && { only: goodsFilter }),
    },
    (sale) => sales.push(sale),
  )
  const isNarrowed = Object.keys(rules).some((name) => input[name])
  return isNarrowed ? sales.filter((sale) => fitting([asOrder(sale)], input, rules).length) : sales
}

/** The bills of a period, the latest first. */
export const bills = (request: Request) =>
  pageOf(
    findSales(request).sort((one, other) => other.at - one.at),
    request.input,
    (sale) => {
      const {
        id,
        billCode,
        billDate,
        saleTypeId,
        employeeName = '',
        memberName = '',
        mbCardCode = '',
        detailList,
      } = asOrder(sale)
      return {
        id,
        billCode,
        billDate,
        saleTypeName: saleTypeNames[Number(saleTypeId)] ?? '',
        shopName: sale.shop.shopName,
        employeeName,
        memberName,
        mbCardCode,
        qty: total(detailList, 'qty'),
        payamount: total(detailList, 'payamount'),
        actualPayamount: amountOf(sale),
      }
    },
  )

export function billTotals(request: Request) {
  const sales = findSales(request)
  const sum = (of: (sale: Sale) => number) => Math.round(sales.reduce((all, sale) => all + of(sale), 0) * 100) / 100
  return {
    totalCount: sales.length,
    allQty: sum(({ lines }) => total(lines, 'qty')),
    allActualPayamount: sum(amountOf),
    allPayamount: sum((sale) => total(asOrder(sale).detailList, 'payamount')),
  }
}

/** One bill with its goods and payments, for those who may see its shop. */
export function bill(request: Request) {
  const { world, input } = request
  const id = Number(input.id)
  const shopAndDay = Math.floor(id / 1000)
  const shop = branches(world).find(
    (one) => one.id === (orders(world).find((order) => order.id === id)?.shopID ?? Math.floor(shopAndDay / 100_000)),
  )
  const ownShop = shopsAsked({ ...request, input: {} }).find((one) => one.id === shop?.id) ?? refuse('订单不存在')
  const order =
    orders(world).find((one) => one.id === id) ??
    asOrder(salesOf(world, ownShop, shopAndDay % 100_000).find((sale) => idOf(sale) === id) ?? refuse('订单不存在'))
  const whole = soldOrder(world, order, {})
  return {
    ...whole,
    shopName: ownShop.shopName,
    payList: order.scPayList.map((payment, index) => ({
      ...payment,
      seq: index + 1,
      orgAmount: Number(payment.amount),
      paymentName: payment.paymentName ?? nameOf(payment),
    })),
  }
}
