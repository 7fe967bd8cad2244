import type { Bill, BillKind, Line } from '../engine/kind'
import { goodsOf, money, total } from '../engine/views'
import { refuse, type Fields } from '../service'
import type { World } from '../world'
import type { Account } from '../world/people'
import { schemeGoods, schemeOf } from '../world/buyOuts'
import { catalogue } from '../world/catalogue'
import { demoBill } from './demo'
import { madeFrom, openGoods } from './progress'
import { request } from './request'
import { checkQuantity, checkSides } from './sides'
import { addBill } from './sources'
import { transferOut } from './transfer'
import { checkShop, wholeLists } from './wholeOrder'

const priceOf = (world: World, bill: Bill, { skuId }: Line) =>
  schemeGoods(world, bill.buyOutId).find(({ productId }) => productId === catalogue(world).sku(skuId).productId)
    ?.buyOutPrice

export const buyOutPriced = (world: World, bill: Bill, line: Line) => {
  const price = priceOf(world, bill, line) ?? 0
  return { price, amount: money(price * line.qty) }
}

/** What a shop buys out under a scheme. Allocation requests are made from it. */
export const buyOut: BillKind = {
  file: 'buyOut',
  prefix: 'MD',
  pageKey: 'buyOutBill',
  status: 'status',
  whose: ({ shopId }) => ({ shopId }),
  header: {
    ouId: 0,
    shopId: 0,
    buyOutId: 0,
    buyOutName: '',
    buyOutType: 0,
    buyOutsTypeName: '',
    stockId: 0,
    stockName: '',
    paymentWay: 0,
    paymentWayName: '',
    paymentRatio: '',
    paymentStatus: 0,
    paymentStatusName: '',
    isDistribution: 0,
    remark: '',
  },
  lines: { qty: 'qty', batch: 'batchNo', codes: 'codes', fields: {}, joins: () => true },
  lists: wholeLists,
  check(bill, world) {
    checkShop(bill, world)
    if (schemeOf(bill.buyOutId).buyOutTypeid === 2 && !Number(bill.stockId)) refuse('请选择发货仓库')
  },
  checkLines(bill, world) {
    if (!bill.lines.length) refuse('请先添加明细！')
    if (bill.lines.some((line) => priceOf(world, bill, line) === undefined)) refuse('商品不在买断方案内!')
  },
  isReady: (bill) => checkQuantity(bill.lines, 'qty'),
  mayReturn(bill, world) {
    if (madeFrom(world, request, bill.billCode).length) refuse('单据已流转，不能反审核')
  },
  demo: (world) =>
    (
      [
        [4, 11, 3, 'manager'],
        [1, 11, 1, 'manager'],
        [0, 12, 1, 'area'],
      ] as const
    ).map(([status, shopId, daysAgo, by]) =>
      demoBill(world, buyOut, {
        daysAgo,
        by,
        goods: [
          [0, 10],
          [3, 6],
        ],
        header: {
          status,
          shopId,
          buyOutId: 701,
          buyOutName: '春季基础款买断',
          buyOutType: 1,
          buyOutsTypeName: '普通买断',
          paymentWay: 1,
          paymentWayName: '预付',
          paymentRatio: 30,
        },
      }),
    ),
}

/** The number under which allocation requests name a buy-out order as their source. */
export const buyOutType = 31

/** Makes an allocation request of what nobody has asked for yet. */
export function circulateBuyOut(world: World, user: Account, source: Bill, { stockId, preOutDate }: Fields) {
  const open = openGoods(world, source, request)
  const shop = world.shops.find(({ id }) => id === Number(source.shopId))!
  const header = { outOuId: source.ouId, outStockId: Number(stockId), inOuId: source.ouId, inStockId: shop.stockId }
  checkSides(header as unknown as Bill, world)
  const today = new Date().toISOString()
  return addBill(
    world,
    user,
    request,
    { ...header, billDate: today, preOutDate: preOutDate ?? today, sBillNo: source.billCode, sBillTypeid: buyOutType },
    open,
  )
}

/** The lines of an order, with what has left for the shop. */
export function buyOutLine(world: World, bill: Bill) {
  const transfers = madeFrom(world, request, bill.billCode).flatMap((asked) =>
    madeFrom(world, transferOut, asked.billCode),
  )
  const shipped = transfers.filter((transfer) => transfer.outBillStatus === 4).flatMap((transfer) => transfer.lines)
  return (line: Line) => {
    const { barcode: _barcode, ...goods } = goodsOf(world, line)
    return {
      ...goods,
      ...line,
      ...buyOutPriced(world, bill, line),
      orderId: bill.id,
      specification: goods.specName,
      sizeName: goods.size,
      shipmentQty: total(
        shipped.filter(({ skuId }) => skuId === line.skuId),
        'outQty',
      ),
      returnQty: 0,
    }
  }
}
