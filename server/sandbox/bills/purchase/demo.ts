import { newBill } from '../../engine/bills'
import type { Bill } from '../../engine/kind'
import type { World } from '../../world'
import { goods } from '../../world/goods'
import { ouOfStock } from '../../world/stocks'
import { addLine } from './lines'
import { write } from './prices'
import type { PurchaseKind } from './progress'
import { makeFrom } from './sources'

/* Orders and deliveries from before the start of the sandbox. */

const usualTerms = {
  supplierId: 601,
  stockId: 20,
  priceModeId: 21,
  priceModeName: '采购价',
  amountComputationModeId: 1,
  amountComputationModeName: '按结算价',
  paymentTermId: 1031,
}

type Article = [article: number, qty: number, settlementPrice?: number]

function makeOrder(
  world: World,
  kind: PurchaseKind,
  daysAgo: number,
  status: number,
  articles: Article[],
  header: Partial<Bill> = {},
) {
  const time = new Date(Date.now() - daysAgo * 86_400_000 - 60_000)
  const bill = newBill(world, kind, world.accounts[0], time)
  const day = time.toISOString()
  Object.assign(bill, {
    ...usualTerms,
    billDate: day,
    deliveryDate: new Date(time.getTime() + 7 * 86_400_000).toISOString(),
    purchaseTypeId: 1,
    purchaser: '张文',
    status,
    modifiedBy: bill.createdBy,
    modifiedTime: day,
    ...header,
  })
  bill.stockOuId = ouOfStock(world, bill.stockId) ?? bill.stockOuId
  for (const [article, qty, settlementPrice] of articles) {
    const line = addLine(world, bill, { skuId: goods(world).skus[article].skuId, qty })
    if (settlementPrice) write(bill, line, { settlementPrice })
  }
  return bill
}

/** A bill made from another one a few hours later, with all of its goods or at most so many of each. */
export function following(world: World, kind: PurchaseKind, source: Bill, atMost = Infinity) {
  const bill = makeFrom(world, world.accounts[0], kind, [source], new Date(Date.parse(source.billDate) + 6 * 3_600_000))
  for (const [index, line] of bill.lines.entries())
    write(bill, line, { qty: Math.min(source.lines[index].qty, atMost) })
  return Object.assign(bill, {
    status: 4,
    auditTime: bill.createdTime,
    moved: kind.moves ? { status: kind.moves(bill, world) } : {},
  })
}

const skusOf = (world: World, name: string) => goods(world).skus.filter(({ productName }) => productName === name)

/** Forty pieces for the first shop: shirts, rings with codes of their own, and two batches of hand cream. */
function shopOrder(world: World, kind: PurchaseKind) {
  const bill = makeOrder(world, kind, 2, 4, [], { supplierId: 602, stockId: 21 })
  const [shirt, largerShirt] = skusOf(world, '纯棉圆领上衣')
  const [ring] = skusOf(world, '足银耳钉')
  const [cream] = skusOf(world, '护手霜礼盒')
  const [oldBatch, newBatch] = goods(world).batches.filter(
    ({ skuId, stockId }) => skuId === cream.skuId && stockId === 21,
  )
  const lines = [
    { ...shirt, qty: 16 },
    { ...largerShirt, qty: 10 },
    { ...ring, qty: 2 },
    { ...oldBatch, qty: 7 },
    { ...newBatch, qty: 5 },
  ]
  for (const line of lines) addLine(world, bill, line)
  // The unique codes are already registered, though the pieces have yet to arrive.
  goods(world).uniqueCodes.push(
    ...['000201', '000202'].map((piece) => ({
      skuId: ring.skuId,
      productUniqueCode: ring.barcode + piece,
      stockId: 0,
      inventoryStatus: 1,
    })),
  )
  return bill
}

/** Days ago, status, goods, and what differs from the usual terms. */
const orders: [daysAgo: number, status: number, articles: Article[], header?: Partial<Bill>][] = [
  [
    6,
    4,
    [
      [0, 12],
      [2, 6],
    ],
  ],
  [5, 4, [[0, 8, 49]]],
  [
    4,
    4,
    [
      [0, 12],
      [1, 12],
      [2, 6],
    ],
  ],
  [
    3,
    4,
    [
      [15, 20],
      [16, 20],
    ],
    { supplierId: 601 },
  ],
  [
    1,
    1,
    [
      [39, 10],
      [40, 8],
    ],
    { supplierId: 602, billType: 2, priceModeId: 23, priceModeName: '协议价' },
  ],
  [0, 0, [[5, 10]]],
  [
    5,
    4,
    [
      [3, 6],
      [5, 6],
    ],
    { stockId: 21 },
  ],
]

export const demoOrders = (world: World, kind: PurchaseKind): Bill[] => [
  ...orders.map((own) => makeOrder(world, kind, ...own)),
  shopOrder(world, kind),
]
