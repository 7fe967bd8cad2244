import { demoBill } from '../bills/demo'
import { billsOf } from '../engine/bills'
import type { Bill } from '../engine/kind'
import { stockName } from '../engine/views'
import type { World } from '../world'
import { goods as allGoods } from '../world/goods'
import { customerArea, customers } from '../world/customers'
import { companyName } from '../world/organisations'
import { ouOfStock } from '../world/stocks'
import { draftOf, picksOf } from './making'
import { setListPrice, numberLines } from './prices'
import type { SaleKind } from './progress'

const days = (count: number) => new Date(Date.now() + count * 86_400_000).toISOString()

/** Status, customer, days ago, and how many pieces of which articles. */
const demo: [
  status: number,
  customerId: number,
  daysAgo: number,
  goods: [article: number, qty: number][],
  stockId?: number,
][] = [
  [
    4,
    501,
    3,
    [
      [0, 12],
      [1, 1],
      [9, 6],
    ],
  ],
  [
    4,
    502,
    2,
    [
      [3, 10],
      [4, 10],
    ],
  ],
  [1, 521, 1, [[12, 20]]],
  [
    0,
    501,
    0,
    [
      [18, 5],
      [19, 5],
    ],
  ],
  // The next two orders wait in the warehouse to be picked.
  [
    4,
    502,
    4,
    [
      [0, 4],
      [3, 3],
    ],
  ],
  [
    4,
    501,
    4,
    [
      [5, 1],
      [7, 1],
    ],
    21,
  ],
  // Some goods of the next two orders are returned.
  [
    4,
    502,
    5,
    [
      [2, 6],
      [4, 6],
    ],
  ],
  [4, 501, 5, [[2, 2]], 21],
  // Somebody has picked these, and a second clerk has to check them.
  [
    4,
    502,
    3,
    [
      [2, 3],
      [6, 2],
    ],
  ],
  [
    4,
    501,
    3,
    [
      [3, 1],
      [8, 1],
    ],
    21,
  ],
]
const waitingIndexes = [4, 5]
const goneIndexes = [6, 7]
const pickedIndexes = [8, 9]

/** A ring with a code of its own, and two batches of hand cream. */
function specialGoods(world: World) {
  const { skus, batches } = allGoods(world)
  const named = (name: string) => skus.find(({ productName }) => productName === name)!
  const creams = batches.filter(({ skuId, stockId }) => skuId === named('护手霜礼盒').skuId && stockId === 20)
  return [{ ...named('足银耳钉'), qty: 1 }, ...creams.map((batch, index) => ({ ...batch, qty: 2 + index }))]
}

/** Orders from before the start of the sandbox. */
export const demoOrders = (world: World, order: SaleKind) =>
  demo.map(([status, customerId, daysAgo, goods, stockId = 20], index): Bill => {
    const customer = customers(world).find(({ id }) => id === customerId)!
    const [bank] = customer.banks
    const { ouId, ouName } = world.group
    const isForeign = bank.settlementCurrencyId === 2
    const bill = demoBill(world, order, {
      daysAgo,
      goods,
      lines: index === waitingIndexes[0] ? specialGoods(world) : [],
      header: {
        status,
        customerId,
        customerName: customer.contactName,
        saleOuId: ouId,
        saleOuName: ouName,
        stockOuId: ouOfStock(world, stockId),
        stockOuName: companyName(ouOfStock(world, stockId)),
        stockId,
        stockName: stockName(world, stockId),
        financeOuId: ouId,
        financeOuName: ouName,
        saleTypeId: 1,
        saleTypeName: '现货批发',
        priceModeId: 11,
        currencyId: bank.settlementCurrencyId,
        currencyName: isForeign ? '美元' : '人民币',
        exrateValue: isForeign ? 7.1 : 1,
        amountComputationModeId: bank.amountComputationMode,
        taxComputationModeId: customer.taxMode,
        deliveryDate: days(7),
        remark: '',
        consignee: {
          consignee: customer.contactPerson,
          consigneePhone: customer.phone,
          ...customerArea,
          completeAddress: customer.completeAddress,
        },
      },
    })
    bill.billDate = bill.createdTime
    numberLines(bill)
    for (const line of bill.lines) {
      line.deliveryDate = bill.deliveryDate
      setListPrice(world, bill, line, order)
    }
    return bill
  })

/** Makes the next bill from each of these sources, already in effect. */
const makeNextBills = (world: World, kind: SaleKind, sources: Bill[]) =>
  sources.map((source) => {
    const bill = draftOf(world, world.accounts[0], kind, picksOf(source))
    const time = new Date(Date.parse(source.createdTime) + 6 * 3_600_000).toISOString()
    return Object.assign(bill, {
      status: 4,
      billDate: time,
      createdTime: time,
      auditTime: time,
      ...(kind.moves && { moved: { status: kind.moves(bill, world) } }),
    })
  })

const ordersAt = (world: World, order: SaleKind, numbers: number[]) =>
  numbers.map((index) => billsOf(world, order)[index])
export function demoShipments(world: World, order: SaleKind, shipment: SaleKind) {
  const toReview = makeNextBills(world, shipment, ordersAt(world, order, pickedIndexes))
  for (const bill of toReview)
    bill.picked = bill.lines.map(({ skuId, batchNo, deliveryQty }) => ({ skuId, batchNo, qty: deliveryQty, codes: [] }))
  return [...makeNextBills(world, shipment, ordersAt(world, order, [...waitingIndexes, ...goneIndexes])), ...toReview]
}
export const demoOutbounds = (world: World, shipment: SaleKind, outbound: SaleKind) =>
  makeNextBills(
    world,
    outbound,
    billsOf(world, shipment).slice(waitingIndexes.length, waitingIndexes.length + goneIndexes.length),
  )
export const demoReturns = (world: World, order: SaleKind, saleReturn: SaleKind) =>
  makeNextBills(world, saleReturn, ordersAt(world, order, goneIndexes))
