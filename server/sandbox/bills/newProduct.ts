import type { Bill, BillKind, Line } from '../engine/kind'
import { goodsOf, money } from '../engine/views'
import { refuse } from '../service'
import type { World } from '../world'
import { catalogue } from '../world/catalogue'
import { wholePriceOf } from '../world/goods'
import { demoBill } from './demo'
import { checkQuantity } from './sides'
import { checkShop, wholeLists } from './wholeOrder'

/** The price that a shop pays for a piece. */
export const wholePrice = (world: World, skuId: unknown) => wholePriceOf(catalogue(world).sku(skuId))

export const newProductPriced = (world: World, _bill: Bill, line: Line) => {
  const price = wholePrice(world, line.skuId)
  return { price, amount: money(price * line.qty) }
}

/** Replenishments are stored among these orders under this number. */
const replenishment = 2

/** The first delivery of new goods to a shop, with the day from which they may be sold. */
export const newProduct: BillKind = {
  file: 'newProduct',
  prefix: 'XP',
  pageKey: 'newProductOrder',
  status: 'status',
  whose: ({ shopId }) => ({ shopId }),
  header: {
    ouId: 0,
    shopId: 0,
    shopCode: '',
    inStockId: 0,
    inStockName: '',
    opareaId: 0,
    orderType: 1,
    orderTypeName: '新品首配',
    productYear: '',
    isBuyOut: false,
    remark: '',
    manualCode: '',
    billDate: '',
  },
  lines: { qty: 'qty', batch: 'batchNo', codes: 'codes', fields: { launchDate: '' }, joins: () => true },
  lists: wholeLists,
  check: checkShop,
  checkLines(bill) {
    if (!bill.lines.length) refuse('订单明细必填')
    if (bill.orderType !== replenishment && bill.lines.some((line) => !line.launchDate)) refuse('明细上市日期不能为空!')
  },
  isReady: (bill) => checkQuantity(bill.lines, 'qty'),
  demo: (world) =>
    demo.map(([status, shopId, daysAgo, userCode, more]) =>
      demoBill(world, newProduct, {
        daysAgo,
        userCode,
        header: { status, shopId, ...more },
        goods: [],
        lines: [4, 5, 30].map((article, index) => ({
          skuId: catalogue(world).skus[article].skuId,
          qty: 3 + index,
          launchDate: '2027-03-01',
        })),
      }),
    ),
}

const demo: [status: number, shopId: number, daysAgo: number, by: string, more: object][] = [
  [4, 11, 4, 'office', {}],
  [1, 11, 2, 'manager', { isBuyOut: true }],
  [0, 11, 1, 'manager', {}],
  [0, 12, 1, 'area', { orderType: replenishment, orderTypeName: '补货' }],
]

export const newProductLine = (world: World, bill: Bill) => (line: Line) => {
  const { barcode: _barcode, ...goods } = goodsOf(world, line)
  return {
    ...goods,
    ...line,
    ...newProductPriced(world, bill, line),
    orderId: bill.id,
    total: line.qty,
    specgroupName: goods.specName,
    sizeName: goods.size,
    payamount: money(goods.retailPrice * line.qty),
  }
}
