import { expect, onTestFinished, test } from 'vitest'
import { damage } from '../../server/sandbox/bills/damage'
import { newProduct } from '../../server/sandbox/bills/newProduct'
import { otherIn, otherInReq, otherOut, otherOutReq } from '../../server/sandbox/bills/otherGoods'
import { arrival, purchaseOrder, returnOrder, returnOut, stockIn } from '../../server/sandbox/bills/purchase/kinds'
import { makeFrom } from '../../server/sandbox/bills/purchase/sources'
import { stockcount } from '../../server/sandbox/bills/stockcount'
import { buyOut, request, transferIn, transferOut } from '../../server/sandbox/bills/transfer'
import { billCode, billsOf, newBill, next } from '../../server/sandbox/engine/bills'
import type { Bill, BillKind } from '../../server/sandbox/engine/kind'
import { change, inbound, order, outbound, saleReturn, shipment } from '../../server/sandbox/wholesale/kinds'
import { draftOf, picksOf } from '../../server/sandbox/wholesale/making'
import type { World } from '../../server/sandbox/world'
import { ifPossible } from '../walks/hands'
import { Clerk } from './clerk'
import { answers, openDisk } from './stockClerk'

/** The buttons of a bill's review: for each the status before, and after it. A deleted bill has none. */
const steps = {
  反审核: [4, 0],
  反送审: [1, 0],
  取回: [2, 1],
  删除: [0, undefined],
  送审: [0, 1],
  审核: [1, 4],
} as const

/** The pages of the bills, and the buttons that they don't have. */
const kinds: [BillKind, page: string, without?: keyof typeof steps][] = [
  [request, 'inv/applicationForAllocation/applicationForAllocationDetail'],
  [transferOut, 'inv/transferOutOfStock/transferOutOfStockDetail'],
  [transferIn, 'inv/transferReceipt/transferReceiptModify', '删除'],
  [otherOutReq, 'inv/otherOutOfStockApply/otherOutOfStockApplyDetail'],
  [otherOut, 'inv/otherOuthousingReceipts/otherOuthousingReceiptsDetail'],
  [otherInReq, 'inv/otherApplication/otherApplicationDetail'],
  [otherIn, 'inv/otherWarehousingReceipts/otherWarehousingReceiptsDetail'],
  [stockcount, 'inv/stocktakingOrder/stocktakingOrderDetail/stocktakingOrderDetail'],
  [damage, 'inv/disabilityReturnApplication/disabilityReturnApplicationDetail'],
  [newProduct, 'inv/demandForecast/demandForecastDetail', '反审核'],
  [buyOut, 'inv/buyOutOrder/buyOutOrderDetail'],
  [purchaseOrder, 'supplyChain/purchaseOrder/purchaseOrderDetail/purchaseOrderDetail'],
  [arrival, 'supplyChain/purchaseDelivery/purchaseDeliveryDetail/purchaseDeliveryDetail'],
  [stockIn, 'supplyChain/purchaseStockIn/purchaseStockInDetail/purchaseStockInDetail', '反审核'],
  [returnOrder, 'supplyChain/purchaseReturn/purchaseReturnDetail/purchaseReturnDetail'],
  [returnOut, 'supplyChain/purchaseStockOut/purchaseStockOutDetail/purchaseStockOutDetail', '反审核'],
  [order, 'WholesaleApp/salesOrderDocuments/salesOrderDocumentsModify'],
  [shipment, 'WholesaleApp/soldShipMentOrder/soldShipMentOrderDetails', '取回'],
  [outbound, 'WholesaleApp/salesDeliveryOrder/salesDeliveryOrderModify'],
  [saleReturn, 'WholesaleApp/salesOrderReturn/salesOrderReturnDetail'],
  [inbound, 'WholesaleApp/returnSalesInStockOrder/returnSalesInStockOrderDetail', '反审核'],
  [change, 'WholesaleApp/salesChangeOrder/salesChangeOrderDetail'],
]
/** All others are sent and audited in other tests. */
const passedHere = [otherInReq, newProduct, change]

/** A bill with goods that nobody has received or returned yet. */
function exampleOf(world: World, kind: BillKind): Bill {
  const [user] = world.accounts
  if (kind === returnOut) return makeFrom(world, user, returnOut, [billsOf(world, returnOrder)[0]])
  if (kind === outbound) return draftOf(world, user, outbound, picksOf(billsOf(world, shipment)[0]))
  if (kind === inbound) return draftOf(world, user, inbound, picksOf(billsOf(world, saleReturn)[0]))
  if (kind === change) {
    const [{ id: soDtlId, skuId }] = billsOf(world, order)[0].lines
    const line = { ...change.lines.fields, id: 1, skuId, batchNo: '', soDtlId, changeFieldValue: 1 }
    return { ...newBill(world, change, user), changeFieldId: 1, lines: [line] }
  }
  return billsOf(world, kind).find(({ lines, inBillStatus = 0 }) => lines.length && inBillStatus === 0)!
}

for (const [kind, page, without] of kinds)
  test(`the buttons of a review change the bill that is open, and no other: ${kind.pageKey}`, async () => {
    const who = await Clerk.begin({ route: `pages/${page}`, account: 'office', chain: '', forget: () => openDisk() })
    onTestFinished(() => who.end())
    const bills = billsOf(who.world, kind)
    const example = exampleOf(who.world, kind)
    for (const [button, [before, after]] of Object.entries(steps)) {
      if (button === without || (['送审', '审核'].includes(button) && !passedHere.includes(kind))) continue
      const bill: Bill = {
        ...structuredClone(example),
        id: next(who.world, 'bill'),
        billCode: billCode(who.world, kind.prefix),
        lines: example.lines.map((line) => ({ ...structuredClone(line), id: next(who.world, 'line') })),
        moved: {},
        [kind.status]: before,
      }
      const others = bills.map((other) => [other.billCode, other[kind.status]])
      bills.push(bill)
      await who.goTo(`pages/${page}?id=${bill.id}&ouId=${bill.ouId}`)
      if (!(await ifPossible(who.tap(button, '.foot button, footer button')))) {
        await who.tap('更多')
        await who.tap(button)
      }
      await ifPossible(who.tap('确定'))
      await answers(who)
      expect(bills.map((one) => [one.billCode, one[kind.status]])).toEqual([
        ...others,
        ...(after === undefined ? [] : [[bill.billCode, after]]),
      ])
    }
  })
