import { addProxyByFormula, formulaMethod, type ProxyConfig } from '../../../src/common/addProxyByFormula'
import type { Bill, BillKind, Line } from '../engine/kind'
import { parameters } from '../engine/parameters'
import { wholePrice } from '../bills/newProduct'
import { unitName, wholesaleUnit } from '../masterData/units'
import { currencies } from '../till/tills'
import type { World } from '../world'
import { catalogue } from '../world/catalogue'
import { customers } from '../world/customers'

/** The price fields of a line; those with "org" are in the bill's currency. */
export const blankPrices = {
  taxRate: 0,
  factor: 1,
  baseUnitQty: 0,
  discount: 1,
  orgTaxPrice: 0,
  orgPrice: 0,
  taxPrice: 0,
  price: 0,
  orgTaxSettlementPrice: 0,
  orgSettlementPrice: 0,
  taxSettlementPrice: 0,
  settlementPrice: 0,
  orgTaxSettlementAmount: 0,
  orgSettlementAmount: 0,
  taxSettlementAmount: 0,
  settlementAmount: 0,
  orgTaxAmount: 0,
  taxAmount: 0,
}
/** Care products have a lower tax. Exports, which are paid in dollars, have none. */
const care = 5
export function taxRateOf(world: World, customerId: unknown, productId: unknown) {
  const customer = customers(world).find(({ id }) => id === Number(customerId))
  if (customer?.banks[0]?.settlementCurrencyId === 2) return 0
  const isCare = catalogue(world).skus.find((sku) => sku.productId === Number(productId))?.categoryId === care
  return isCare ? 9 : (customer?.taxRate ?? 13)
}

/** Socks are only sold in shops, so they have no wholesale price. */
const shopsOnly = '棉袜三双装'

/** The wholesale and retail price of a SKU in the requested currency. */
export function salePrices(world: World, skuId: unknown, currencyId: unknown) {
  const { fixExrateValue: worth = 1 } = currencies.find(({ id }) => id === Number(currencyId)) ?? {}
  const decimals = Number(parameters(world).Sys0003 || 2)
  const inCurrency = (price: number) => (worth ? Number((price / worth).toFixed(decimals)) : 0)
  const sku = catalogue(world).sku(skuId)
  return {
    wholePrice: sku.productName === shopsOnly && !sku.saved ? 0 : inCurrency(wholePrice(world, skuId)),
    retailPrice: inCurrency(sku.retailPrice),
  }
}

/** Both prices for the unit in which the SKU is sold wholesale. */
export function unitPrices(world: World, skuId: unknown, currencyId: unknown) {
  const { factor } = wholesaleUnit(catalogue(world).sku(skuId))
  const { wholePrice: whole, retailPrice } = salePrices(world, skuId, currencyId)
  return { wholePrice: whole * factor, retailPrice: retailPrice * factor }
}

/** Sets the quantity of a line, and recalculates its amounts. */
export function recalculateForQty(world: World, bill: Bill, line: Line, { lines: { qty } }: BillKind, pieces: number) {
  const sys = parameters(world) as Record<string, string>
  const proxyConfig = {
    method: formulaMethod(bill.amountComputationModeId, bill.taxComputationModeId),
    exrateMode: Number(bill.exrateModeId),
    sys,
    dataModel: bill as ProxyConfig['dataModel'],
    qtyKey: qty,
  }
  addProxyByFormula(line, { proxyConfig })[qty] = pieces
  return line
}

/** Gives a new line the customer's list price, and calculates its amounts. */
export function setListPrice(world: World, bill: Bill, line: Line, kind: BillKind) {
  const { wholePrice: whole, retailPrice } = unitPrices(world, line.skuId, bill.currencyId)
  const price = Number(bill.priceModeId) === 12 ? retailPrice : whole
  const sku = catalogue(world).sku(line.skuId)
  const taxRate = taxRateOf(world, bill.customerId, sku.productId)
  const { unitId, factor } = wholesaleUnit(sku)
  const orgSettlementPrice = Number((price / (1 + taxRate / 100)).toFixed(2))
  const prices = { orgTaxPrice: price, orgTaxSettlementPrice: price, orgSettlementPrice }
  Object.assign(line, { ...blankPrices, unitId, unitName: unitName(unitId), factor, taxRate, ...prices })
  return recalculateForQty(world, bill, line, kind, line[kind.lines.qty])
}

/** Gives each line of a bill a number, which later bills refer to. */
export function numberLines(bill: Bill) {
  let lastSeq = Math.max(0, ...bill.lines.map((line) => Number(line.seq) || 0))
  const usedSeqs = new Set<number>()
  for (const line of bill.lines) {
    if (!line.seq || usedSeqs.has(line.seq)) line.seq = ++lastSeq
    usedSeqs.add(line.seq)
  }
}
