import type { Bill, BillKind } from '../engine/kind'
import { billsOf } from '../engine/bills'
import { stock } from '../engine/stock'
import { transferOut } from '../bills/transfer'
import type { World } from '../world'
import { catalogue } from '../world/catalogue'
import type { Pieces } from './respect'

/** What the lines of a bill have of each SKU. */
export function piecesOf({ lines }: Pick<Bill, 'lines'>, qty: string) {
  const pieces: Pieces = {}
  for (const line of lines) if (line[qty]) pieces[line.skuId] = (pieces[line.skuId] ?? 0) + line[qty]
  return pieces
}

/** What a bill does to each warehouse, as it stands. */
interface Effect {
  stockId: number
  pieces: Pieces
  sign: 1 | -1
}

/** Of each kind: which side counts once it is in effect, where, and whether goods come or go. */
const effects: Record<string, { status: string; stock: string; qty: string; sign: 1 | -1 }[]> = {
  transfer: [
    { status: 'outBillStatus', stock: 'outStockId', qty: 'outQty', sign: -1 },
    { status: 'inBillStatus', stock: 'inStockId', qty: 'inQty', sign: 1 },
  ],
  invDo: [{ status: 'status', stock: 'stockId', qty: 'outQty', sign: -1 }],
  invRtoInbound: [{ status: 'status', stock: 'stockId', qty: 'qty', sign: 1 }],
  purchaseStockIn: [{ status: 'status', stock: 'stockId', qty: 'qty', sign: 1 }],
  purchaseStockOut: [{ status: 'status', stock: 'stockId', qty: 'qty', sign: -1 }],
  otherOut: [{ status: 'status', stock: 'outStockId', qty: 'outQty', sign: -1 }],
  otherIn: [{ status: 'status', stock: 'inStockId', qty: 'inQty', sign: 1 }],
}
const effect = (file: string, bill: Bill): Effect[] =>
  (effects[file] ?? [])
    .filter(({ status }) => bill[status] === 4)
    .map(({ stock: place, qty, sign }) => ({ stockId: Number(bill[place]), pieces: piecesOf(bill, qty), sign }))

const sums = (file: string, bill: Bill) => {
  const all = new Map<string, number>()
  for (const { stockId, pieces, sign } of effect(file, bill))
    for (const [skuId, qty] of Object.entries(pieces))
      all.set(`${stockId}/${skuId}`, (all.get(`${stockId}/${skuId}`) ?? 0) + sign * qty)
  return all
}

/** Watches from now on whether stock moves by exactly what took effect, once and where it says. */
export function stockRules(world: World, kinds: BillKind[]) {
  const since = stock(world).journal.length
  const all = () => kinds.flatMap((kind) => billsOf(world, kind).map((bill) => ({ bill, now: sums(kind.file, bill) })))
  const opening = new Map(all().map(({ bill, now }) => [bill.billCode, now]))
  const nameOf = (key: string) =>
    `${catalogue(world).sku(Number(key.split('/')[1])).productName} in warehouse ${key.split('/')[0]}`

  return function faults(): string[] {
    const moved = new Map<string, Map<string, number>>()
    for (const { by, stockId, skuId, qty } of stock(world).journal.slice(since)) {
      const own = moved.get(by.billCode) ?? new Map<string, number>()
      moved.set(by.billCode, own.set(`${stockId}/${skuId}`, (own.get(`${stockId}/${skuId}`) ?? 0) + qty))
    }
    return all().flatMap(({ bill, now }) => {
      const [then, done] = [opening.get(bill.billCode), moved.get(bill.billCode)]
      return [...new Set([...now.keys(), ...(then?.keys() ?? []), ...(done?.keys() ?? [])])].flatMap((key) => {
        const [wanted, is] = [(now.get(key) ?? 0) - (then?.get(key) ?? 0), done?.get(key) ?? 0]
        return wanted === is ? [] : [`${bill.billCode} should have moved ${wanted} of ${nameOf(key)}, and moved ${is}`]
      })
    })
  }
}

/** Goods on their way are neither lost nor doubled: what arrives was sent. */
export const arrivals = (world: World): string[] =>
  billsOf(world, transferOut)
    .filter((bill) => bill.inBillStatus === 4)
    .flatMap((bill) => {
      const [sent, arrived] = [piecesOf(bill, 'outQty'), piecesOf(bill, 'inQty')]
      return Object.keys(arrived)
        .filter((skuId) => arrived[skuId] > (sent[skuId] ?? 0) || bill.outBillStatus !== 4)
        .map(
          (skuId) =>
            `${bill.billCode}: ${arrived[skuId]} of ${catalogue(world).sku(skuId).productName} arrived, ${sent[skuId] ?? 0} were sent`,
        )
    })
