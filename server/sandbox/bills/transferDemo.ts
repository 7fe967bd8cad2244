import type { Bill, BillKind } from '../engine/kind'
import type { World } from '../world'
import { goods } from '../world/goods'
import { ouOfStock } from '../world/stocks'
import { demoBill } from './demo'

/** Status of the sending side, of the receiving side, from, to, days ago, and who made it. */
const demo: [out: number, into: number | '', from: number, to: number, daysAgo: number, by: string][] = [
  [4, 4, 20, 21, 5, 'office'],
  [6, '', 20, 23, 5, 'office'],
  [5, '', 20, 22, 4, 'office'],
  [4, 0, 20, 22, 3, 'office'],
  [4, 1, 22, 21, 2, 'area'],
  [3, '', 20, 21, 2, 'office'],
  [2, '', 20, 23, 1, 'office'],
  [1, '', 21, 20, 1, 'manager'],
  [4, 0, 20, 21, 1, 'office'],
  [0, '', 21, 22, 0, 'manager'],
  [0, '', 20, 21, 0, 'office'],
]

/** Pieces with codes of their own, and a batch. */
function specialGoods(world: World, stockId: number) {
  const { uniqueCodes, batches } = goods(world)
  const { skuId } = uniqueCodes.find((code) => code.stockId === stockId)!
  const codes = uniqueCodes
    .filter((code) => code.skuId === skuId && code.stockId === stockId)
    .map((code) => code.productUniqueCode)
  const batch = batches.find((other) => other.stockId === stockId)!
  return [
    { skuId, outQty: codes.length, productUniqueCode: codes },
    { skuId: batch.skuId, batchNo: batch.batchNo, outQty: 4 },
  ]
}

/** Rings with codes of their own and two batches of hand cream have left for the shop. */
function goodsUnderway(world: World) {
  const { uniqueCodes, batches } = goods(world)
  const { skuId, productUniqueCode } = uniqueCodes.at(-1)!
  const codes = ['000101', '000102'].map((piece) => productUniqueCode.slice(0, -6) + piece)
  uniqueCodes.push(...codes.map((code) => ({ skuId, productUniqueCode: code, stockId: 20, inventoryStatus: 4 })))
  const creams = batches.slice(-8).filter(({ stockId }) => stockId === 20)
  return [
    { skuId, outQty: 2, productUniqueCode: codes },
    ...creams.map(({ batchNo, skuId: cream }, index) => ({ skuId: cream, batchNo, outQty: 3 + index })),
  ]
}

/** A transfer in every status that there is. */
export function demoTransfers(world: World, kind: BillKind): Bill[] {
  const bills = demo.map(([outBillStatus, inBillStatus, outStockId, inStockId, daysAgo, userCode], index) => {
    const bill = demoBill(world, kind, {
      daysAgo,
      userCode,
      header: {
        outBillStatus,
        inBillStatus,
        outOuId: ouOfStock(world, outStockId),
        inOuId: ouOfStock(world, inStockId),
        outStockId,
        inStockId,
        remark: index % 3 ? '' : '每周补货',
        manualCode: index % 4 ? '' : `SG${1001 + index}`,
      },
      goods: [
        [index * 3, 2 + (index % 3)],
        [index * 3 + 2, 1],
        [index * 3 + 9, 3],
      ],
      lines: index === demo.length - 1 ? specialGoods(world, outStockId) : [],
    })
    const isOut = outBillStatus === 4
    if (inBillStatus) for (const line of bill.lines) line.inQty = line.outQty
    if (isOut) bill.moved.outBillStatus = kind.moves!(bill, world)
    if (inBillStatus === 4)
      bill.moved.inBillStatus = bill.moved.outBillStatus.map((move) => ({
        ...move,
        stockId: inStockId,
        qty: -move.qty,
      }))
    return bill
  })
  const makeUnderway = (outStockId: number, inStockId: number, articles: [number, number][], lines: object[] = []) => {
    const header = {
      ...{ outBillStatus: 4, outOuId: ouOfStock(world, outStockId), outStockId },
      ...{ inBillStatus: 0, inOuId: ouOfStock(world, inStockId), inStockId },
    }
    const bill = demoBill(world, kind, { daysAgo: 1, header, goods: articles, lines })
    bill.moved.outBillStatus = kind.moves!(bill, world)
    return bill
  }
  // The last bill stays the newest.
  bills.splice(
    -1,
    0,
    makeUnderway(20, 21, [[0, 4]], goodsUnderway(world)),
    makeUnderway(21, 20, [
      [7, 2],
      [8, 1],
    ]),
    makeUnderway(20, 23, [[0, 6]]),
  )
  return bills
}
