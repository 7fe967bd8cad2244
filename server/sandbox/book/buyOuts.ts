import { buyOutPriced } from '../bills/buyOutPrices'
import { billsMadeFrom } from '../bills/progress'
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
  receivedAt: number
  dueAt: number
  lines: Pieces[]
}
/** Goods that a shop has bought out. It pays a deposit, which each receipt uses up. */
export interface BuyOut {
  billCode: string
  name: string
  shop: Branch
  orderedAt: number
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
const orderInterval = 6
const parts = [
  { after: 3, of: (qty: number) => Math.ceil(qty / 2) },
  { after: 8, of: (qty: number) => Math.floor(qty / 2) },
]

function calculateBuyOut(world: World, shop: Branch, onDay: number): BuyOut {
  const dice = new Dice(shop.id, onDay, 9)
  const goods = range(world)
  const skus = new Set(Array.from({ length: 2 + dice.roll(2) }, () => goods[dice.oftenLittle(goods.length)]))
  const pricedPieces = (sku: Sku, qty: number): Pieces => ({
    sku,
    qty,
    amount: Math.round(sku.retailPrice * rate * 100) * qty,
  })
  const lines = [...skus].map((sku) => pricedPieces(sku, 6 + dice.roll(10)))
  const orderedAt = startOf(onDay) + 10 * hour
  const billCode = `MD${shop.id}${onDay}`
  const deliveryParts = parts.map(({ after, of }, index) => ({
    receivedAt: orderedAt + after * day,
    billCode: `DB${shop.id}${onDay}${index + 1}`,
    lines: lines.map(({ sku, qty }) => pricedPieces(sku, of(qty))),
  }))
  const now = Date.now()
  const arrivedParts = deliveryParts.filter((part) => part.receivedAt <= now)
  // The next part is requested a day before it arrives.
  const underway = deliveryParts
    .filter((part) => part.receivedAt > now && part.receivedAt - day <= now)
    .flatMap((part) => part.lines)
  return {
    billCode,
    name: '季末买断',
    shop,
    orderedAt,
    ratio,
    lines,
    underway,
    receipts: arrivedParts.map((part) => ({ ...part, dueAt: part.receivedAt + term })),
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
      const requests = billsMadeFrom(world, request, bill.billCode).filter(({ status }) => status === 4)
      const transfers = requests.flatMap(({ billCode }) => billsMadeFrom(world, transferOut, billCode))
      const receipts = transfers
        .filter(({ inBillStatus }) => inBillStatus === 4)
        .map((transfer): Receipt => {
          const receivedAt = Date.parse(String(transfer.auditTime || transfer.createdTime))
          return {
            billCode: transfer.billCode,
            receivedAt,
            dueAt: receivedAt + term,
            lines: pieces(transfer.lines, 'inQty'),
          }
        })
      const receivedBySku = new Map<number, number>()
      for (const { sku, qty } of receipts.flatMap(({ lines }) => lines))
        receivedBySku.set(sku.skuId, (receivedBySku.get(sku.skuId) ?? 0) + qty)
      const openLines = requests
        .flatMap(({ lines }) => lines)
        .map((line) => ({
          ...line,
          qty: Math.max(0, Number(line.qty ?? line.reqQty) - (receivedBySku.get(line.skuId) ?? 0)),
        }))
      return [
        {
          billCode: bill.billCode,
          name: String(bill.buyOutName),
          shop,
          orderedAt: Date.parse(String(bill.createdTime)),
          ratio: Number(bill.paymentRatio) || ratio,
          lines: pieces(bill.lines, 'qty'),
          underway: pieces(openLines, 'qty'),
          receipts,
        },
      ]
    })
}

/** The buy-out orders of shops in a period, the latest first. */
export function buyOutsOf(world: World, shops: readonly Branch[], { from, until }: Span): BuyOut[] {
  const ids = new Set(shops.map(({ id }) => id))
  const orders = fromBills(world).filter(({ shop }) => ids.has(shop.id))
  for (const shop of new Set(shops)) {
    if (!shop.customerId) continue
    for (let onDay = dayOf(from); onDay <= dayOf(Math.min(until, Date.now())); onDay++)
      if (onDay % orderInterval === shop.id % orderInterval) orders.push(calculateBuyOut(world, shop, onDay))
  }
  return orders
    .filter(({ orderedAt }) => orderedAt >= from && orderedAt <= until && orderedAt <= Date.now())
    .sort((one, other) => other.orderedAt - one.orderedAt)
}

export const worth = (lines: readonly Pieces[]) => lines.reduce((sum, { amount }) => sum + amount, 0)
export const piecesOf = (lines: readonly Pieces[]) => lines.reduce((sum, { qty }) => sum + qty, 0)
