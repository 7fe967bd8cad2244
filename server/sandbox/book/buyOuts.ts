import { buyOutPriced } from '../bills/buyOutPrices'
import { madeFrom } from '../bills/progress'
import { request, buyOut } from '../bills/transfer'
import { transferOut } from '../bills/transfer'
import { billsOf } from '../engine/bills'
import type { World } from '../world'
import { catalogue } from '../world/catalogue'
import type { Sku } from '../world/goods'
import { dayOf, hour, startOf } from '../world/clock'
import { Dice } from './dice'
import { range } from './goods'
import { branches, type Branch } from '../world/branches'
import type { Span } from './spans'

interface Pieces {
  sku: Sku
  qty: number
  /** In cents. */
  amount: number
}
/** A part of an order that has arrived, with the day on which the rest of it is due. */
export interface Receipt {
  billCode: string
  at: number
  due: number
  lines: Pieces[]
}
/** Goods that a shop has bought out. It pays a deposit, which each receipt uses up. */
export interface BuyOut {
  billCode: string
  name: string
  shop: Branch
  at: number
  /** The deposit in percent. */
  ratio: number
  lines: Pieces[]
  /** Requested, but not yet arrived. */
  underway: Pieces[]
  receipts: Receipt[]
}

const day = 24 * hour
/** Goods are due a month after they have arrived. */
const term = 30 * day
const rate = 0.45
const ratio = 30

/** Customers' shops order every six days. Half of the goods arrives after three days, the other half after eight. */
const every = 6
const parts = [
  { after: 3, of: (qty: number) => Math.ceil(qty / 2) },
  { after: 8, of: (qty: number) => Math.floor(qty / 2) },
]

function written(world: World, shop: Branch, onDay: number): BuyOut {
  const dice = new Dice(shop.id, onDay, 9)
  const goods = range(world)
  const skus = new Set(Array.from({ length: 2 + dice.roll(2) }, () => goods[dice.oftenLittle(goods.length)]))
  const priced = (sku: Sku, qty: number): Pieces => ({
    sku,
    qty,
    amount: Math.round(sku.retailPrice * rate * 100) * qty,
  })
  const lines = [...skus].map((sku) => priced(sku, 6 + dice.roll(10)))
  const at = startOf(onDay) + 10 * hour
  const billCode = `MD${shop.id}${onDay}`
  const packed = parts.map(({ after, of }, index) => ({
    at: at + after * day,
    billCode: `DB${shop.id}${onDay}${index + 1}`,
    lines: lines.map(({ sku, qty }) => priced(sku, of(qty))),
  }))
  const now = Date.now()
  const come = packed.filter((part) => part.at <= now)
  // The next part is requested a day before it arrives.
  const underway = packed.filter((part) => part.at > now && part.at - day <= now).flatMap((part) => part.lines)
  return {
    billCode,
    name: '季末买断',
    shop,
    at,
    ratio,
    lines,
    underway,
    receipts: come.map((part) => ({ ...part, due: part.at + term })),
  }
}

/** The orders of shops with tills, read from bills: requests are made from them, and transfers from the requests. */
function fromBills(world: World): BuyOut[] {
  return billsOf(world, buyOut)
    .filter(({ status }) => status === 4)
    .flatMap((bill) => {
      const shop = branches(world).find(({ id }) => id === Number(bill.shopId))
      if (!shop) return []
      const pieces = (lines: typeof bill.lines, field: string) =>
        lines
          .filter((line) => Number(line[field]))
          .map((line): Pieces => ({
            sku: catalogue(world).sku(line.skuId),
            qty: Number(line[field]),
            amount: Math.round(buyOutPriced(world, bill, { ...line, qty: Number(line[field]) }).amount * 100),
          }))
      const asked = madeFrom(world, request, bill.billCode).filter(({ status }) => status === 4)
      const transfers = asked.flatMap(({ billCode }) => madeFrom(world, transferOut, billCode))
      const receipts = transfers
        .filter(({ inBillStatus }) => inBillStatus === 4)
        .map((transfer): Receipt => {
          const at = Date.parse(String(transfer.auditTime || transfer.createdTime))
          return { billCode: transfer.billCode, at, due: at + term, lines: pieces(transfer.lines, 'inQty') }
        })
      const came = new Map<number, number>()
      for (const { sku, qty } of receipts.flatMap(({ lines }) => lines))
        came.set(sku.skuId, (came.get(sku.skuId) ?? 0) + qty)
      const open = asked
        .flatMap(({ lines }) => lines)
        .map((line) => ({ ...line, qty: Math.max(0, Number(line.qty ?? line.reqQty) - (came.get(line.skuId) ?? 0)) }))
      return [
        {
          billCode: bill.billCode,
          name: String(bill.buyOutName),
          shop,
          at: Date.parse(String(bill.createdTime)),
          ratio: Number(bill.paymentRatio) || ratio,
          lines: pieces(bill.lines, 'qty'),
          underway: pieces(open, 'qty'),
          receipts,
        },
      ]
    })
}

/** The buy-out orders of shops in a period, the latest first. */
export function buyOutsOf(world: World, shops: readonly Branch[], { from, until }: Span): BuyOut[] {
  const ids = new Set(shops.map(({ id }) => id))
  const found = fromBills(world).filter(({ shop }) => ids.has(shop.id))
  for (const shop of new Set(shops)) {
    if (!shop.customerId) continue
    for (let onDay = dayOf(from); onDay <= dayOf(Math.min(until, Date.now())); onDay++)
      if (onDay % every === shop.id % every) found.push(written(world, shop, onDay))
  }
  return found.filter(({ at }) => at >= from && at <= until && at <= Date.now()).sort((one, other) => other.at - one.at)
}

export const worth = (lines: readonly Pieces[]) => lines.reduce((sum, { amount }) => sum + amount, 0)
export const piecesOf = (lines: readonly Pieces[]) => lines.reduce((sum, { qty }) => sum + qty, 0)
