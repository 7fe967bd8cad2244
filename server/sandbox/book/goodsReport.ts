// Answers what 商品排行 opens: all about one product.
import { isHeadOffice } from '../engine/own'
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
import { discountOf, yuan } from './views'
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
function bought(asked: Asked, isSum: boolean) {
  const bills = Object.entries(purchases).map(([field, kind]) => [field, linesOf(asked, kind)] as const)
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
  const rows = asked.skus.map((sku) => ({ ...specs(sku), ...rowOf(({ skuId }) => skuId === sku.skuId) }))
  return isSum
    ? [rowOf(() => true)]
    : rows.filter((row) => Object.values(row).some((value) => typeof value === 'number' && value))
}

/** The warehouses that the report covers, as far as the user may see them. */
function placesOf({ request: { world, user }, shops }: Asked) {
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
function lying(asked: Asked) {
  const rows = placesOf(asked).flatMap(({ id, stockName, isCentral }) => {
    const pieces = stockAt(asked.request.world, id)
    return asked.skus.map((sku) => {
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
  if (Number(asked.asked.sumstock) !== 1) return rows
  return asked.skus.map((sku) => {
    const own = rows.filter(({ color, size }) => color === sku.colorName && size === sku.sizeName)
    return {
      ...specs(sku),
      ...Object.fromEntries(
        (['max_qty', 'min_qty', 'ky_inv_qty', 'act_inv_qty'] as const).map((field) => [field, total(own, field)]),
      ),
    }
  })
}

function sold(asked: Asked, returnType: number) {
  const { request, skus } = asked
  const ids = new Set(skus.map(({ skuId }) => skuId))
  const by = <Key>(keyOf: (sku: Sku, at: number) => Key) =>
    sumsBy(request.world, asked, ({ at }, { sku }) => (ids.has(sku.skuId) ? keyOf(sku, at) : undefined))
  const left = new Map(skus.map(({ skuId }) => [skuId, 0]))
  if (returnType !== 3) {
    for (const { stockId } of asked.shops) {
      const pieces = stockAt(request.world, stockId)
      for (const { skuId } of skus) left.set(skuId, left.get(skuId)! + (pieces.get(skuId) ?? 0))
    }
  }
  if (returnType === 1) {
    return [...by(() => 0).values()].map((sums) => ({
      amount: yuan(sums.amount),
      counts: sums.bills,
      qty: sums.qty,
      pj_discount: money(discountOf(sums)),
      kc_qty: [...left.values()].reduce((sum, qty) => sum + qty, 0),
    }))
  }
  if (returnType === 3) {
    return [...by((_sku, at) => dayOf(at))]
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
  const sums = by(({ skuId }) => skuId)
  return skus
    .filter(({ skuId }) => sums.has(skuId))
    .map((sku) => {
      const own = sums.get(sku.skuId) ?? new Sums()
      return {
        ...specs(sku),
        qty: own.qty,
        actual_payamount: yuan(own.amount),
        bill_count: own.bills,
        inv_qty: left.get(sku.skuId),
      }
    })
}

/** The wholesale orders of these goods. */
function soldToCustomers({ request, skus, from, until, idsOf }: Asked, isSum: boolean) {
  const ids = new Set(skus.map(({ skuId }) => skuId))
  const orders = ordersIn(request.world, buyersAsked({ ...request, input: { ouIds: idsOf('ou_id') } as Fields }), {
    from,
    until,
  })
  const lines = orders.flatMap(({ customer, lines: own }) =>
    own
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
    const asked: Asked = {
      ...conditions,
      request,
      skus: goods(request.world).skus.filter((sku) => sku.productId === productId),
    }
    const [type, returnType] = [Number(conditions.asked.type), Number(conditions.asked.return_type)]
    if ((type === 1 || type === 4) && !isHeadOffice(request.user)) refuse('您没有查看权限')
    const sections = [bought, sold, lying, soldToCustomers] as ((
      asked: Asked,
      returnType: number | boolean,
    ) => object[])[]
    return { data: sections[type - 1](asked, type === 2 ? returnType : returnType === 1) }
  },
  totals: () => ({}),
}
