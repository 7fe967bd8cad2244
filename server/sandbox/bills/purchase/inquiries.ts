import { companiesAsked, spanAsked } from '../../book/requestedShops'
import { dayOf, dayText } from '../../world/clock'
import { seriesOf } from '../../book/goods'
import { branches } from '../../world/branches'
import { billsOf } from '../../engine/bills'
import { among, fitting, from, like, newestFirst, pageOf, until } from '../../engine/list'
import type { Bill, Line } from '../../engine/kind'
import { owns, isOwn, ownBill } from '../../engine/ownership'
import type { Owned } from '../../engine/ownerFields'
import { isKeptFrom } from '../../engine/rights'
import { stock } from '../../engine/stock'
import { goodsOf, money, stockName, total } from '../../engine/views'
import { anyCase, paged, refuse, type Method, type Request } from '../../service'
import { orders } from '../../till/orders'
import type { World } from '../../world'
import { catalogue } from '../../world/catalogue'
import type { Sku } from '../../world/goods'
import { stocks } from '../../world/stocks'
import { suppliers } from '../../world/suppliers'
import { purchaseOrder, returnOut, stockIn } from './kinds'
import { dates, header } from './views'

/* What buyers and suppliers look up. It is calculated from the bills. */

const day = 86_400_000
const supplierName = (world: World, id: unknown) =>
  suppliers(world).find((supplier) => supplier.id === Number(id))?.contactName ?? ''

/** One order with a page of its products. */
export const orderDetail: Method = (request) => {
  const { input, world } = request
  const bill = ownBill(request, purchaseOrder, input.orderId)
  const products = new Map<number, Line[]>()
  for (const line of bill.lines) {
    const { productId } = goodsOf(world, line)
    products.set(productId, [...(products.get(productId) ?? []), line])
  }
  const page = pageOf([...products.values()], input, (lines) => {
    const { productId, productCode, productName } = goodsOf(world, lines[0])
    return {
      productId,
      productCode,
      productName,
      qty: total(lines, 'qty'),
      orgTaxSettlementAmount: money(total(lines, 'orgTaxSettlementAmount')),
    }
  })
  const { qty: scmQty, ...headerFields } = header(world, bill)
  return {
    ...headerFields,
    ...dates(bill),
    orderId: bill.id,
    scmQty,
    productQty: page.totalCount,
    productDetail: page.items,
  }
}

/** All bills that moved the stock. Returns count below zero. */
const movements = (world: World) =>
  [
    ...billsOf(world, stockIn).map((bill) => ({ bill, sign: 1 })),
    ...billsOf(world, returnOut).map((bill) => ({ bill, sign: -1 })),
  ].filter(({ bill }) => bill.status === 4)

/** What is owed to a supplier, a row for each delivery. Deliveries older than five days count as paid. */
export const reconciliation: Method = (request) => {
  const { input, world } = request
  const rows = movements(world)
    .filter(({ bill }) => isOwn(request, stockIn, bill))
    .map(({ bill, sign }) => {
      const orgPayAmount = money(total(bill.lines, 'orgTaxSettlementAmount') * sign)
      const isPaid = Date.parse(bill.billDate) < Date.now() - 5 * day
      return {
        id: bill.id,
        billCode: bill.billCode,
        billType: sign > 0 ? 2 : 6,
        purchaseOuId: bill.purchaseOuId,
        supplierId: Number(bill.supplierId),
        supplierName: supplierName(world, bill.supplierId),
        poBillCode: ordersOf(world, bill).join(','),
        payStatus: isPaid ? 3 : 1,
        businessStatus: 4,
        stockName: stockName(world, bill.stockId),
        qty: total(bill.lines, 'qty') * sign,
        checkTime: bill.auditTime ?? bill.modifiedTime,
        createdTime: bill.createdTime,
        currencyName: bill.currencyName,
        exrateValue: bill.exrateValue,
        orgPayAmount,
        orgPaidAmount: isPaid ? orgPayAmount : 0,
        arrears: isPaid ? 0 : orgPayAmount,
      }
    })
  const matchingRows = fitting(rows, input, {
    supplierId: among('supplierId'),
    purchaseOuId: among('purchaseOuId'),
    billCode: like('billCode'),
    poBillCode: like('poBillCode'),
    beginTime: from('checkTime'),
    endTime: until('checkTime'),
  })
  const count = (status: number) => matchingRows.filter(({ payStatus }) => payStatus === status).length
  return {
    ...pageOf(
      newestFirst(
        matchingRows.filter(({ payStatus }) => !Number(input.payStatus) || payStatus === Number(input.payStatus)),
      ),
      input,
      (row) => row,
    ),
    totalCount: matchingRows.length,
    unPayCount: count(1),
    partPayCount: count(2),
    payCount: count(3),
  }
}

/** The orders from which a bill was made, also over bills in between. */
function ordersOf(world: World, bill: Bill): string[] {
  const kind = bill.billCode.startsWith(stockIn.prefix) ? stockIn : returnOut
  const ids = new Set(bill.lines.map((line) => line.sourceDtlId))
  const sourceLines = billsOf(world, kind.source!())
    .flatMap((other) => other.lines)
    .filter((line) => ids.has(line.id))
  const orderLineIds = new Set(sourceLines.map((line) => line.sourceDtlId))
  return billsOf(world, purchaseOrder)
    .filter((order) => order.lines.some((line) => orderLineIds.has(line.id)))
    .map((order) => order.billCode)
}

/** The properties by which goods can be grouped. This chain has none for the cut of its clothes (`Model`). */
export const properties: { id: number; propertyCode: string; propertyName: string; skuValue: (sku: Sku) => string }[] =
  [
    {
      id: 1,
      propertyCode: 'Season',
      propertyName: '季节',
      skuValue: (sku) => sku.basProductPropertyRpcDtos[0]?.propertyValueName,
    },
    {
      id: 2,
      propertyCode: 'Item',
      propertyName: '项目',
      skuValue: (sku) => ['通勤', '休闲', '基础款'][sku.productId % 3],
    },
    { id: 3, propertyCode: 'Series', propertyName: '系列', skuValue: (sku) => seriesOf(sku).seriesName || '未分系列' },
    {
      id: 4,
      propertyCode: 'Year',
      propertyName: '年份',
      skuValue: (sku) => (sku.saleDate.startsWith('0001') ? '往年' : sku.saleDate.slice(0, 4)),
    },
    { id: 6, propertyCode: 'Sex', propertyName: '性别', skuValue: (sku) => ['女', '男', '中性'][sku.productId % 3] },
  ]

type Property = (typeof properties)[number]
/** The values of a property, numbered in the order in which they are offered. */
export const valuesOf = (world: World, { id, skuValue }: Property) =>
  world.keep(`valuesOfProperty${id}`, () => [...new Set(catalogue(world).skus.map(skuValue))].filter(Boolean))
export const valueId = (world: World, property: Property, name: string) =>
  property.id * 100 + valuesOf(world, property).indexOf(name)

/**
 * The stock of a supplier's goods in all warehouses, and what the tills have sold of them. The value is at retail prices,
 * which not everybody may see.
 */
export const supplierStock: Method = (request) => {
  const { input, user, world } = request
  // Suppliers see their goods in all warehouses; people in a shop see only the goods of their own shop.
  const isSeen = (place: Owned) => !!user.contactId || owns(request, place)
  const companies = companiesAsked(input)
  const isAsked = ({ ouId }: { ouId: number }) => !companies || companies.includes(ouId)
  const shops = branches(world)
  // A shop's warehouse belongs to the shop's company.
  const warehouses = stocks(world).filter(
    (place) => isSeen({ stockId: place.id }) && isAsked(shops.find(({ stockId }) => stockId === place.id) ?? place),
  )
  const shopIds = shops.flatMap((shop) => (isSeen({ shopId: shop.id }) && isAsked(shop) ? shop.id : []))
  const supplierIds = ([input.customerSupplierIds ?? []].flat() as unknown[]).map(Number)
  const nameOf =
    Number(input.queryType) === 2
      ? (properties.find(({ id }) => id === Number(input.propertyValueId)) ?? refuse('商品属性不存在')).skuValue
      : (sku: Sku) => (Number(input.queryType) ? sku.categoryName : sku.brandName)
  const span = spanAsked(input, 'startTime', 'emdTime')
  const isInSpan = (time: number) => time >= span.from && time <= span.until
  const soldLines = orders(world)
    .filter(({ billDate, shopID }) => shopIds.includes(shopID) && isInSpan(Date.parse(billDate)))
    .flatMap((order) => order.detailList)
  const groups = new Map<
    string,
    { name: string; invQty: number; invAmount: number; saleQty: number; saleAmount: number }
  >()
  for (const sku of catalogue(world).skus) {
    if (
      (supplierIds.length && !supplierIds.includes(sku.supplierId)) ||
      (user.contactId && user.contactId !== sku.supplierId) ||
      !`${sku.productCode} ${sku.productName}`.includes(input.productCode ?? '')
    )
      continue
    const name = nameOf(sku)
    const group = groups.get(name) ?? { name, invQty: 0, invAmount: 0, saleQty: 0, saleAmount: 0 }
    const invQty = total(
      warehouses.map(({ id }) => ({ qty: stock(world).qty(id, sku.skuId) })),
      'qty',
    )
    const sales = soldLines.filter((line) => Number(line.skuId ?? line.skuID) === sku.skuId)
    groups.set(name, {
      name,
      invQty: group.invQty + invQty,
      invAmount: group.invAmount + invQty * sku.retailPrice,
      saleQty: group.saleQty + total(sales, 'qty'),
      saleAmount: group.saleAmount + total(sales, 'payamount'),
    })
  }
  const seesWorth = !isKeptFrom(user, 'RetailPrice')
  const groupSums = [...groups.values()]
  const rows = groupSums.map(({ invAmount, ...row }) => ({
    ...row,
    ...(seesWorth && { invAmount, price: row.invQty ? invAmount / row.invQty : 0 }),
    turnoverRate: row.saleQty / (row.invQty + row.saleQty || 1),
    invSaleRate: row.saleQty ? row.invQty / row.saleQty : 0,
  }))
  const sum = (field: 'invQty' | 'invAmount' | 'saleQty' | 'saleAmount') => money(total(groupSums, field))
  return {
    invQty: sum('invQty'),
    ...(seesWorth && { invAmount: sum('invAmount') }),
    saleQty: sum('saleQty'),
    saleAmount: sum('saleAmount'),
    saleLits: paged(rows, input),
  }
}

const sheets = ['bill_code', 'product_code', 'supplier_name', 'ou_name']

/** Purchases and returns, summed up by one of four groupings. */
function summaryRows(request: Request) {
  const { input, world } = request
  const query = anyCase(input.queryCondition ?? {})
  const isAmong = (name: string, value: unknown) =>
    !query[name] || String(query[name]).split(',').includes(String(value))
  const isWithin = (name: string, time: string) => {
    const date = time && dayText(dayOf(Date.parse(time)))
    return (
      (!query[`${name}_start`] || date >= query[`${name}_start`]) &&
      (!query[`${name}_end`] || date <= query[`${name}_end`])
    )
  }
  const rows = movements(world)
    .filter(
      ({ bill }) =>
        isOwn(request, stockIn, bill) &&
        isAmong('purchase_ou_id', bill.purchaseOuId) &&
        isAmong('supplier_id', bill.supplierId) &&
        isAmong('stock_id', bill.stockId) &&
        isAmong('status', bill.status),
    )
    .filter(
      ({ bill }) =>
        bill.billCode.includes(query.bill_code ?? '') &&
        isWithin('bill_date', bill.billDate) &&
        isWithin('check_time', bill.auditTime ?? bill.modifiedTime),
    )
    .flatMap(({ bill, sign }) =>
      bill.lines.map((line) => {
        const { productCode: product_code, productName: product_name } = goodsOf(world, line)
        const name = supplierName(world, bill.supplierId)
        const amount = Number(query.tax_computation_mode_id) === 1 ? line.settlementAmount : line.taxSettlementAmount
        return {
          bill_code: bill.billCode,
          bill_date: bill.billDate,
          ou_name: world.group.ouName,
          contact_name: name,
          supplier_name: name,
          stock_name: stockName(world, bill.stockId),
          product_code,
          product_name,
          qty: line.qty * sign,
          amount: Number(amount) * sign,
        }
      }),
    )
  const key = sheets[Number(query.sheet)] as keyof (typeof rows)[number]
  const groups = new Map<unknown, (typeof rows)[number]>()
  for (const row of rows) {
    const group = groups.get(row[key])
    groups.set(
      row[key],
      group
        ? { ...group, qty: group.qty + row.qty, amount: money(group.amount + row.amount) }
        : { ...row, amount: money(row.amount) },
    )
  }
  return [...groups.values()]
}

export const purchaseSummary: Record<'rows' | 'totals', Method> = {
  rows: (request) => ({ data: paged(summaryRows(request), request.input).items }),
  totals(request) {
    const rows = summaryRows(request)
    return { qty: total(rows, 'qty'), amount: money(total(rows, 'amount')), number: rows.length, toutal: rows.length }
  },
}
