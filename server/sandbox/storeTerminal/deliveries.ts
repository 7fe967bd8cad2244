import { billCode, next } from '../engine/bills'
import type { Bill } from '../engine/kind'
import type { Fields } from '../service'
import type { World } from '../world'

/** Goods of a request on their way to its shop, which signs for them. */
export interface Delivery {
  id: number
  requestId: number
  ouId: number
  shopId: number
  shopName: string
  customerId: number
  /** The numbers of the request, the receipt, the parcel and its delivery note. */
  sBillNo: string
  billNo: string
  waybillCode: string
  saleDnCode: string
  createdTime: string
  lines: { skuId: number; qty: number }[]
}

export const deliveries = (world: World) => world.keep('storeDeliveries', () => [] as Delivery[])
/** The shops' feedback on deliveries. */
export const feedbacks = (world: World) => world.keep('storeFeedbacks', () => [] as (Fields & { id: number })[])

/** Ships the goods of a passed request, in `parts` deliveries. Reversing the request withdraws them. */
export function deliver(world: World, bill: Bill, parts = 1) {
  const all = deliveries(world)
  if (bill.status !== 4) {
    const withdrawnDeliveries = all.filter(({ requestId }) => requestId === bill.id)
    for (const one of withdrawnDeliveries) all.splice(all.indexOf(one), 1)
    if (withdrawnDeliveries.length) bill.stage = 0
    return
  }
  if (all.some(({ requestId }) => requestId === bill.id) || !bill.lines.length) return
  const size = Math.ceil(bill.lines.length / parts)
  for (let from = 0; from < bill.lines.length; from += size) {
    const number = next(world, 'delivery')
    all.push({
      id: number,
      requestId: bill.id,
      ouId: Number(bill.ouId),
      shopId: Number(bill.shopId),
      shopName: bill.shopName,
      customerId: Number(bill.customerId),
      sBillNo: bill.billCode,
      billNo: billCode(world, 'QR'),
      waybillCode: `SF${1_000_000 + number}`,
      saleDnCode: billCode(world, 'FH'),
      createdTime: bill.auditTime ?? new Date().toISOString(),
      lines: bill.lines.slice(from, from + size).map(({ skuId, reqQty }) => ({ skuId, qty: Number(reqQty) })),
    })
  }
  bill.stage = 1
}

/** Feedback from before the start of the sandbox: 1 passed, 2 rejected, 4 not accepted. */
export function addPastFeedback(world: World, bill: Bill, checkStatus: number) {
  for (const { billNo: invCode, ouId, shopId, waybillCode, saleDnCode } of deliveries(world).filter(
    ({ requestId }) => requestId === bill.id,
  )) {
    const isNormal = checkStatus === 1
    feedbacks(world).push({
      id: next(world, 'feedback', 801),
      billCode: billCode(world, 'QS'),
      sbillCode: bill.billCode,
      invCode,
      ouId,
      shopId,
      waybillCode,
      saleDnCode,
      signedStatus: isNormal ? 1 : 2,
      checkStatus,
      feedback: isNormal ? '数量齐全' : '外箱破损',
      attachList: isNormal ? [] : [{ id: next(world, 'photo'), fileName: '外箱.jpg', fileUrl: 'upload/box.jpg' }],
      createdTime: new Date().toISOString(),
      steps: [],
    })
  }
  bill.stage = 2
}
