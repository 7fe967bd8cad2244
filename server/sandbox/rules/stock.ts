import type { Bill, BillKind, Code } from '../engine/kind'
import { billsOf } from '../engine/bills'
import { hasBatches, needsCodes } from '../engine/codes'
import { stock } from '../engine/stock'
import type { Move } from '../engine/moves'
import { transferOut } from '../bills/transfer'
import type { World } from '../world'
import { catalogue } from '../world/catalogue'
import { goods } from '../world/goods'
import { stocks } from '../world/stocks'
import type { Pieces } from './overwrites'

/** What the lines of a bill have of each SKU. */
export function piecesBySku({ lines }: Pick<Bill, 'lines'>, qty: string) {
  const pieces: Pieces = {}
  for (const line of lines) if (line[qty]) pieces[line.skuId] = (pieces[line.skuId] ?? 0) + line[qty]
  return pieces
}

/** A side of a kind of bill: when it counts, where, and whether goods come or go. */
interface Side {
  status: string
  stock: string
  qty: string
  codes: string
  sign: 1 | -1
  batch?: string
}

const effects: Record<string, Side[]> = {
  transfer: [
    { status: 'outBillStatus', stock: 'outStockId', qty: 'outQty', codes: 'outCodes', sign: -1 },
    { status: 'inBillStatus', stock: 'inStockId', qty: 'inQty', codes: 'inCodes', sign: 1, batch: 'inBatchNo' },
  ],
  invDo: [{ status: 'status', stock: 'stockId', qty: 'outQty', codes: 'invDoUniques', sign: -1 }],
  invRtoInbound: [{ status: 'status', stock: 'stockId', qty: 'qty', codes: 'invRtoInboundUniques', sign: 1 }],
  purchaseStockIn: [{ status: 'status', stock: 'stockId', qty: 'qty', codes: 'codes', sign: 1 }],
  purchaseStockOut: [{ status: 'status', stock: 'stockId', qty: 'qty', codes: 'codes', sign: -1 }],
  otherOut: [{ status: 'status', stock: 'outStockId', qty: 'outQty', codes: 'codes', sign: -1 }],
  otherIn: [{ status: 'status', stock: 'inStockId', qty: 'inQty', codes: 'codes', sign: 1 }],
}

/** Pieces by warehouse, SKU and batch, and each code once more by itself. */
class Tally extends Map<string, number> {
  note({ stockId, skuId, batchNo, qty, codes }: Move) {
    const add = (what: string, by: number) => {
      const key = `${stockId}/${skuId}/${what}`
      this.set(key, (this.get(key) ?? 0) + by)
    }
    add(batchNo && `batch ${batchNo}`, qty)
    for (const code of codes) add(`code ${code}`, Math.sign(qty))
  }
}

/** How a bill in its current state changes each warehouse. */
function tallyOf(world: World, file: string, bill: Bill) {
  const tally = new Tally()
  for (const { status, stock: place, qty, codes, sign, batch } of effects[file] ?? [])
    if (bill[status] === 4)
      for (const line of bill.lines)
        tally.note({
          stockId: Number(bill[place]),
          skuId: line.skuId,
          batchNo: hasBatches(world, line.skuId) ? (batch && line[batch]) || (line.batchNo ?? '') : '',
          qty: sign * Number(line[qty] ?? 0),
          codes: ((line[codes] ?? []) as Code[]).map(({ productUniqueCode }) => productUniqueCode),
        })
  return tally
}

/** Pieces with codes of their own, of which a warehouse has more or fewer than it has codes. */
function astray(world: World) {
  const codeCountByKey = new Map<string, number>()
  for (const { skuId, stockId, inventoryStatus } of goods(world).uniqueCodes)
    if (inventoryStatus === 2)
      codeCountByKey.set(`${stockId}/${skuId}/`, (codeCountByKey.get(`${stockId}/${skuId}/`) ?? 0) + 1)
  const coded = catalogue(world).skus.filter(({ skuId }) => needsCodes(world, skuId))
  return new Map(
    stocks(world).flatMap(({ id }) =>
      coded.map(({ skuId }) => {
        const key = `${id}/${skuId}/`
        return [key, stock(world).qty(id, skuId) - (codeCountByKey.get(key) ?? 0)] as const
      }),
    ),
  )
}

/**
 * Watches from now on whether stock moves exactly as the bills in effect say: once, in the right warehouse and batch,
 * and by the right codes.
 */
export function stockRules(world: World, kinds: BillKind[]) {
  const since = stock(world).journal.length
  const tallyBills = () =>
    kinds.flatMap((kind) => billsOf(world, kind).map((bill) => ({ bill, now: tallyOf(world, kind.file, bill) })))
  const opening = new Map(tallyBills().map(({ bill, now }) => [bill.billCode, now]))
  const openingAstray = astray(world)
  const nameOf = (key: string) => {
    const [stockId, skuId, what] = key.split('/')
    return `${catalogue(world).sku(Number(skuId)).productName}${what && `, ${what},`} in warehouse ${stockId}`
  }

  return function faults(): string[] {
    const movedByBill = new Map<string, Tally>()
    for (const move of stock(world).journal.slice(since)) {
      const tally = movedByBill.get(move.by.billCode) ?? new Tally()
      tally.note(move)
      movedByBill.set(move.by.billCode, tally)
    }
    const billFaults = tallyBills().flatMap(({ bill, now }) => {
      const [openingTally, movedTally] = [opening.get(bill.billCode), movedByBill.get(bill.billCode)]
      return [...new Set([...now.keys(), ...(openingTally?.keys() ?? []), ...(movedTally?.keys() ?? [])])].flatMap(
        (key) => {
          const [expectedQty, movedQty] = [
            (now.get(key) ?? 0) - (openingTally?.get(key) ?? 0),
            movedTally?.get(key) ?? 0,
          ]
          return expectedQty === movedQty
            ? []
            : [`${bill.billCode} should have moved ${expectedQty} of ${nameOf(key)}, and moved ${movedQty}`]
        },
      )
    })
    const lost = [...astray(world)].filter(([key, more]) => more !== (openingAstray.get(key) ?? 0))
    return [...billFaults, ...lost.map(([key, more]) => `${more} more pieces than codes of ${nameOf(key)}`)]
  }
}

/** Goods on their way are neither lost nor doubled, so only what was sent may arrive. */
export const arrivals = (world: World): string[] =>
  billsOf(world, transferOut)
    .filter((bill) => bill.inBillStatus === 4)
    .flatMap((bill) => {
      const [sent, arrived] = [piecesBySku(bill, 'outQty'), piecesBySku(bill, 'inQty')]
      return Object.keys(arrived)
        .filter((skuId) => arrived[skuId] > (sent[skuId] ?? 0) || bill.outBillStatus !== 4)
        .map(
          (skuId) =>
            `${bill.billCode}: ${arrived[skuId]} of ${catalogue(world).sku(skuId).productName} arrived, ${sent[skuId] ?? 0} were sent`,
        )
    })
