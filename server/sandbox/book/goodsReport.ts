// Answers what 商品排行 opens: all about one product.
import { isHeadOffice } from '../engine/ownership'
import { arrival, purchaseOrder, returnOut, stockIn } from '../bills/purchase/kinds'
import { billsOf } from '../engine/bills'
import type { BillKind } from '../engine/kind'
import { money, total } from '../engine/views'
import { stockAt } from '../inventory/ledger'
import { refuse, type Fields, type Request } from '../service'
import { goods, type Sku } from '../world/goods'
import { stocks } from '../world/stocks'
import { dayOf, dayText } from '../world/clock'
import { conditionsAsked } from './conditions'
import { branches } from '../world/branches'
import { sumsBy, Sums } from './sums'
import { discountOf, yuan } from './ratios'
import { buyersAsked, ordersIn } from './wholesale'

interface Asked extends ReturnType<typeof conditionsAsked> {
  request: Request
  skus: Sku[]
}
const specs = ({ colorName, sizeName }: Sku) => ({ color: colorName, size: sizeName })

/** The lines with these goods in bills that took effect in the period. */
function linesOf({ request: { world }, skus, from, until }: Asked, kind: BillKind) {
  const inTime = (time: unknown) => Date.parse(String(time)) >= from && Date.parse(String(time)) <= until
  return billsOf(world, kind)
    .filter((bill) => bill.status === 4 && inTime(bill.billDate || bill.createdTime))
    .flatMap((bill) =>
      bill.lines.flatMap((line) => {
        const sku = skus.find(({ skuId }) => skuId === line.skuId)
        return sku ? [{ bill, line, sku }] : []
      }),
    )
}
const purchases = { cg_qty: purchaseOrder, dh_qty: arrival, rk_qty: stockIn, th_qty: returnOut }
function purchaseRows(question: Asked, isSum: boolean) {
  const bills = Object.entries(purchases).map(([field, kind]) => [field, linesOf(question, kind)] as const)
  const rowOf = (fits: (sku: Sku) => boolean) =>
    Object.fromEntries(
      bills.map(([field, lines]) => [
        field,
        total(
          lines.filter(({ sku }) => fits(sku)).map(({ line }) => line),
          'qty',
        ),
      ]),
    )
  const rows = question.skus.map((sku) => ({ ...specs(sku), ...rowOf(({ skuId }) => skuId === sku.skuId) }))
  return isSum
    ? [rowOf(() => true)]
    : rows.filter((row) => Object.values(row).some((value) => typeof value === 'number' && value))
}

/** The warehouses that the report covers, as far as the user may see them. */
function warehousesOf({ request: { world, user }, shops }: Asked) {
  const central = isHeadOffice(user)
    ? stocks(world).filter(
        ({ id, isDefective, customerSupplierId }) =>
          !isDefective && !customerSupplierId && !branches(world).some(({ stockId }) => stockId === id),
      )
    : []
  return [
    ...central.map(({ id, stockName }) => ({ id, stockName, isCentral: true })),
    ...shops
      .filter(({ closed }) => closed > dayOf(Date.now()))
      .map(({ stockId, stockName }) => ({ id: stockId, stockName, isCentral: false })),
  ]
}
function stockRows(question: Asked) {
  const rows = warehousesOf(question).flatMap(({ id, stockName, isCentral }) => {
    const pieces = stockAt(question.request.world, id)
    return question.skus.map((sku) => {
      const qty = pieces.get(sku.skuId) ?? 0
      return {
        stock_id: id,
        stock_name: stockName,
        ...specs(sku),
        max_qty: isCentral ? 200 : 12,
        min_qty: isCentral ? 10 : 2,
        ky_inv_qty: qty,
        act_inv_qty: qty,
      }
    })
  })
  if (Number(question.asked.sumstock) !== 1) return rows
  return question.skus.map((sku) => {
    const skuRows = rows.filter(({ color, size }) => color === sku.colorName && size === sku.sizeName)
    return {
      ...specs(sku),
      ...Object.fromEntries(
        (['max_qty', 'min_qty', 'ky_inv_qty', 'act_inv_qty'] as const).map((field) => [field, total(skuRows, field)]),
      ),
    }
  })
}

function saleRows(question: Asked, returnType: number) {
  const { request, skus } = question
  const ids = new Set(skus.map(({ skuId }) => skuId))
  const salesBy = <Key>(keyOf: (sku: Sku, at: number) => Key) =>
    sumsBy(request.world, question, ({ at }, { sku }) => (ids.has(sku.skuId) ? keyOf(sku, at) : undefined))
  const stockBySku = new Map(skus.map(({ skuId }) => [skuId, 0]))
  if (returnType !== 3) {
    for (const { stockId } of question.shops) {
      const pieces = stockAt(request.world, stockId)
      for (const { skuId } of skus) stockBySku.set(skuId, stockBySku.get(skuId)! + (pieces.get(skuId) ?? 0))
    }
  }
  if (returnType === 1) {
    return [...salesBy(() => 0).values()].map((sums) => ({
      amount: yuan(sums.amount),
      counts: sums.bills,
      qty: sums.qty,
      pj_discount: money(discountOf(sums)),
      kc_qty: [...stockBySku.values()].reduce((sum, qty) => sum + qty, 0),
    }))
  }
  if (returnType === 3) {
    return [...salesBy((_sku, at) => dayOf(at))]
      .sort(([one], [other]) => one - other)
      .map(([day, sums]) => ({
        bill_date: dayText(day),
        qty: sums.qty,
        amount: yuan(sums.amount),
        counts: sums.bills,
        retail_amount: yuan(sums.listAmount),
        pj_discount: money(discountOf(sums)),
      }))
  }
  const sums = salesBy(({ skuId }) => skuId)
  return skus
    .filter(({ skuId }) => sums.has(skuId))
    .map((sku) => {
      const skuSums = sums.get(sku.skuId) ?? new Sums()
      return {
        ...specs(sku),
        qty: skuSums.qty,
        actual_payamount: yuan(skuSums.amount),
        bill_count: skuSums.bills,
        inv_qty: stockBySku.get(sku.skuId),
      }
    })
}

/** The wholesale orders of these goods. */
function wholesaleRows({ request, skus, from, until, idsOf }: Asked, isSum: boolean) {
  const ids = new Set(skus.map(({ skuId }) => skuId))
  const orders = ordersIn(request.world, buyersAsked({ ...request, input: { ouIds: idsOf('ou_id') } as Fields }), {
    from,
    until,
  })
  const lines = orders.flatMap(({ customer, lines: orderLines }) =>
    orderLines
      .filter(({ sku }) => ids.has(sku.skuId))
      .map(({ sku, qty, amount }) => ({
        customer_id: customer.id,
        contact_name: customer.contactName,
        ...specs(sku),
        qty,
        amount: yuan(amount),
        retail_amount: money(qty * sku.retailPrice),
      })),
  )
  if (!isSum) return lines
  const [amount, retail] = [total(lines, 'amount'), total(lines, 'retail_amount')]
  return lines.length
    ? [
        {
          amount,
          qty: total(lines, 'qty'),
          retail_amount: retail,
          pj_discount: retail ? money(amount / retail) : 0,
          kh_count: new Set(lines.map(({ customer_id }) => customer_id)).size,
        },
      ]
    : []
}

/** Everything about a product: purchases, sales in the shops, stock, and wholesale. */
export const goodsReport = {
  rows(request: Request) {
    const conditions = conditionsAsked(request)
    const productId = Number(conditions.asked.product_id)
    const question: Asked = {
      ...conditions,
      request,
      skus: goods(request.world).skus.filter((sku) => sku.productId === productId),
    }
    const [type, returnType] = [Number(conditions.asked.type), Number(conditions.asked.return_type)]
    if ((type === 1 || type === 4) && !isHeadOffice(request.user)) refuse('您没有查看权限')
    const sections = [purchaseRows, saleRows, stockRows, wholesaleRows] as ((
      asked: Asked,
      returnType: number | boolean,
    ) => object[])[]
    return { data: sections[type - 1](question, type === 2 ? returnType : returnType === 1) }
  },
  totals: () => ({}),
}
