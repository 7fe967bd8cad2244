import { newBill } from '../../engine/bills'
import type { Bill } from '../../engine/kind'
import type { World } from '../../world'
import { goods } from '../../world/goods'
import { purchaseOrder } from './kinds'
import { addLine } from './lines'
import { write } from './prices'
import type { PurchaseKind } from './progress'
import { makeFrom } from './sources'

/* What had been ordered, and had arrived, before anybody looked. */

const terms = {
  supplierId: 601,
  stockId: 20,
  priceModeId: 21,
  priceModeName: '采购价',
  amountComputationModeId: 1,
  amountComputationModeName: '按结算价',
  paymentTermId: 1,
}

export function order(
  world: World,
  daysAgo: number,
  status: number,
  articles: [article: number, qty: number, settlementPrice?: number][],
  header: Partial<Bill> = {},
) {
  const time = new Date(Date.now() - daysAgo * 86_400_000 - 60_000)
  const bill = newBill(world, purchaseOrder, world.accounts[0], time)
  const day = time.toISOString()
  Object.assign(bill, {
    ...terms,
    billDate: day,
    deliveryDate: new Date(time.getTime() + 7 * 86_400_000).toISOString(),
    purchaseTypeId: 1,
    purchaser: '张文',
    status,
    modifiedBy: bill.createdBy,
    modifiedTime: day,
    ...header,
  })
  for (const [article, qty, settlementPrice] of articles) {
    const line = addLine(world, bill, { skuId: goods(world).skus[article].skuId, qty })
    if (settlementPrice) write(bill, line, { settlementPrice })
  }
  return bill
}

/** The next bill of another, with all of its goods or a few of each, in effect a few hours later. */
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

/** Forty pieces for the first shop: trousers, rings with codes of their own, and two batches of hand cream. */
export function shopOrder(world: World) {
  const bill = order(world, 2, 4, [], { supplierId: 602, stockId: 21 })
  const [trousers, longer] = skusOf(world, '宽松牛仔长裤')
  const [ring] = skusOf(world, '足银耳钉')
  const [cream] = skusOf(world, '护手霜礼盒')
  const [old, fresh] = goods(world).batches.filter(({ skuId, stockId }) => skuId === cream.skuId && stockId === 21)
  const wanted = [
    { ...trousers, qty: 16 },
    { ...longer, qty: 10 },
    { ...ring, qty: 2 },
    { ...old, qty: 7 },
    { ...fresh, qty: 5 },
  ]
  for (const line of wanted) addLine(world, bill, line)
  // Their maker has told the codes, the pieces are still to come.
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
