import { among, fitting, from, like, newestFirst, pageOf, until, type Rule } from '../engine/list'
import { owns } from '../engine/ownership'
import { money, total } from '../engine/views'
import type { Asking, Fields } from '../service'
import type { World } from '../world'
import { catalogue } from '../world/catalogue'
import { applications, applicationStatus, type ReturnApplication } from './returnApplications'
import { postageOf } from './cloudStock'
import { orders, type Order } from './orders'
import { goodsRow, orderRow } from './orderViews'
import { moneyOf } from './tills'

/** How much of each order was returned: 1 nothing, 2 a part, 3 everything. */
export function returnStates(world: World) {
  const returnedQtyByOrder = new Map<unknown, number>()
  for (const { detailList } of orders(world)) {
    for (const { qty, sourceBillNo } of detailList)
      if (Number(qty) < 0 && sourceBillNo)
        returnedQtyByOrder.set(sourceBillNo, (returnedQtyByOrder.get(sourceBillNo) ?? 0) - Number(qty))
  }
  return ({ billCode, detailList }: Order) => {
    const soldQty = detailList.reduce((sum, { qty }) => sum + Math.max(0, Number(qty)), 0)
    const returnedQty = returnedQtyByOrder.get(billCode) ?? 0
    return returnedQty ? (returnedQty < soldQty ? 2 : 3) : 1
  }
}

/** The sales that a till requests. */
function findSales(request: Asking): Order[] {
  const { input, world } = request
  const withApplication =
    (fits: (application: ReturnApplication) => boolean): Rule<Order> =>
    ({ id }) => {
      const application = applications(world).get(id)
      return !!application && fits(application)
    }
  const filterValues = (name: string) => [input[name] ?? []].flat().map(Number)
  const stateOf = Number(input.refundStatus) ? returnStates(world) : undefined
  // Goods may be returned in any shop, so every shop finds an order by its whole bill number.
  const isSeen = ({ shopID: shopId, billCode }: Order) => billCode === input.billCode || owns(request, { shopId })
  return fitting(orders(world).filter(isSeen), input, {
    billCode: like('billCode'),
    smallTicketNo: like('smallTicketNo'),
    memberCard: like('mbCardCode'),
    remark: like('remark'),
    smailBillCodeOrMobileOrMemberCode: like('billCode', 'smallTicketNo', 'memberMobile', 'mbCardCode'),
    shopId: among('shopID'),
    counterIds: among('counterID'),
    saleTypeId: among('saleTypeId'),
    employeeIds: among('employeeID'),
    billDateStart: from('billDate'),
    billDateEnd: until('billDate'),
    productCode: (order) => order.detailList.some((line) => matchesSearch(world, line, input)),
    productName: (order) => order.detailList.some((line) => matchesSearch(world, line, input)),
    refundStatus: (order, state) => stateOf!(order) === Number(state),
    // What was applied for, by whom and when.
    status: withApplication((application) => filterValues('status').includes(applicationStatus(application))),
    // The cashier of the sale, or the clerk who applied for its return.
    createrIds: ({ id, cashierID }) =>
      [cashierID, applications(world).get(id)?.clerkId].some((clerk) =>
        filterValues('createrIds').includes(Number(clerk)),
      ),
    billTimeStrat: withApplication(({ createdTime }) => createdTime >= input.billTimeStrat),
    billTimeEnd: withApplication(({ createdTime }) => createdTime <= input.billTimeEnd),
  })
}

const matchesSearch = (world: World, line: Fields, { productCode, productName }: Fields) => {
  const sku = catalogue(world).sku(line.skuId ?? line.skuID)
  return (
    like('productCode', 'skuCode', 'barcode')(sku, productCode ?? '') && like('productName')(sku, productName ?? '')
  )
}

export function salesByOrder(request: Asking) {
  const { input, world } = request
  const sales = findSales(request)
  const lines = sales.flatMap(({ detailList }) => detailList)
  const sums = {
    payamount: total(sales, 'payamount'),
    qty: total(lines, 'qty'),
    actualPayamount: moneyOf(sales.flatMap(({ scPayList }) => scPayList)),
    posTage: money(sales.reduce((sum, order) => sum + postageOf(order), 0)),
  }
  return {
    ...pageOf(newestFirst(sales as (Order & { createdTime: string })[]), input, (order) => orderRow(world, order)),
    ...sums,
  }
}

export function salesByGoods(request: Asking) {
  const { input, world } = request
  const sales = newestFirst(findSales(request) as (Order & { createdTime: string })[])
  const lines = sales.flatMap((order) =>
    order.detailList.filter((line) => matchesSearch(world, line, input)).map((line) => ({ order, line })),
  )
  const orderLines = lines.map(({ line }) => line)
  return {
    ...pageOf(lines, input, ({ order, line }) => goodsRow(world, order, line)),
    payamount: money(total(orderLines, 'payamount')),
    qty: total(orderLines, 'qty'),
  }
}
