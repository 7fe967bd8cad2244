import { billsOf } from '../engine/bills'
import type { Bill, Code, Line } from '../engine/kind'
import { movedBy } from '../engine/movedBy'
import { stock } from '../engine/stock'
import { refuse } from '../service'
import type { World } from '../world'
import { cancel, checkChanges, hasChangeOrder, mustSeeOrders } from './changes'
import { demoOrders, demoOutbounds, demoReturns, demoShipments } from './demo'
import { kindOf, lines, money, movingKind } from './kindOf'
import { takenBy, type SaleKind } from './progress'

/*
 * Wholesale: an order becomes shipments, and these leave the warehouse. Returned goods are announced by a return, and
 * received with an inbound bill. A change order cancels pieces that are not shipped yet.
 */

/** How many pieces of an order's line have left the warehouse. */
export function gone(world: World) {
  const outQtyOf = takenBy(world, outbound, { inEffect: true })
  const qtyByOrderLine = new Map<string, number>()
  for (const bill of billsOf(world, shipment)) {
    for (const line of bill.lines) {
      const key = `${line.sbillNo}/${line.sbillSeq}`
      qtyByOrderLine.set(key, (qtyByOrderLine.get(key) ?? 0) + outQtyOf(bill.billCode, line.seq))
    }
  }
  return (billCode: string, seq: number) => qtyByOrderLine.get(`${billCode}/${seq}`) ?? 0
}

/** Goods that a customer has returned, or is about to, must stay sold. */
function mustNotBeReturned({ lines }: Bill, world: World) {
  const [goneQtyOf, returnedQtyOf] = [gone(world), takenBy(world, saleReturn)]
  for (const { sbillNo, sbillSeq, outQty } of lines) {
    const shipmentBill = billsOf(world, shipment).find(({ billCode }) => billCode === sbillNo)
    const shipmentLine = shipmentBill?.lines.find(({ seq }) => seq === Number(sbillSeq))
    if (
      shipmentLine?.sbillNo &&
      goneQtyOf(shipmentLine.sbillNo, shipmentLine.sbillSeq) - outQty <
        returnedQtyOf(shipmentLine.sbillNo, shipmentLine.sbillSeq)
    )
      refuse('商品已退货，不能反审核')
  }
}

/** Refuses to reverse a bill once other bills were made from it. */
const mayReturn = (made: () => SaleKind[]) => (bill: Bill, world: World) => {
  const isTaken = (line: Line) => made().some((kind) => takenBy(world, kind)(bill.billCode, line.seq))
  if (bill.lines.some(isTaken)) refuse('单据已流转，不能反审核')
}

/** Customers can only return pieces that were sent to them. */
function mustComeFromCustomer(world: World, bill: Bill) {
  const { partner } = movedBy(world, outbound, bill)
  for (const { productUniqueCode } of bill.lines.flatMap((line): Code[] => line[inbound.lines.codes] ?? [])) {
    const last = stock(world).journal.findLast((move) => move.codes.includes(productUniqueCode))
    if (last?.by.kind !== outbound.pageKey || last.by.partner !== partner || last.qty > 0)
      refuse(`唯一码 ${productUniqueCode} 不在该客户处，不能退货`)
  }
}

/** The address to which an order is sent, and from which returns are fetched. */
function addressOf({ consignee }: Bill) {
  const { consignee: contactPerson, consigneePhone: phone, ...address } = consignee ?? {}
  return { contactPerson, phone, ...address }
}

export const order: SaleKind = kindOf(
  { file: 'saleSo', prefix: 'XD', pageKey: 'soldOrder', labelType: 9 },
  {
    ...money,
    deliveryDate: '',
    settlementModeId: 0,
    saleEmployeeId: 0,
    saleEmployeeName: '',
    downPayment: 0,
    consignee: {},
    saleSoContracts: [],
    saleSoAttachments: [],
  },
  lines('qty', 'codes', { cancelQty: 0, downPayment: 0 }),
  {
    mayReturn(bill, world) {
      mayReturn(() => [shipment])(bill, world)
      if (hasChangeOrder(world, change, bill)) refuse('单据已有变更单，不能反审核')
    },
    demo: (world) => demoOrders(world, order),
  },
)
export const shipment: SaleKind = kindOf(
  { file: 'saleDn', prefix: 'XH', pageKey: 'soldShipment', labelType: 3 },
  { ...money, dnDate: '', saleDnDelivery: {}, waybillCode: '' },
  lines('deliveryQty'),
  {
    source: () => order,
    allows: () => (_order, line) => line.qty - line.cancelQty,
    takesOver: (source) => ({ saleDnDelivery: addressOf(source), dnDate: new Date().toISOString() }),
    mayReturn: mayReturn(() => [outbound]),
    demo: (world) => demoShipments(world, order, shipment),
  },
)
export const outbound: SaleKind = movingKind(
  { file: 'invDo', prefix: 'XC', pageKey: 'soldOutStock', name: '销售出库单', billType: 4, labelType: 4 },
  lines('outQty', 'invDoUniques'),
  -1,
  {
    source: () => shipment,
    allows: () => (_shipment, line) => line.deliveryQty,
    mayReturn: mustNotBeReturned,
    demo: (world) => demoOutbounds(world, shipment, outbound),
  },
)
export const saleReturn: SaleKind = kindOf(
  { file: 'saleRto', prefix: 'XT', pageKey: 'salesReturnOrder', labelType: 7 },
  { ...money, returnDate: '', returnType: 0, returnTypeName: '', saleRtoDelivery: {}, saleRtoAttachments: [] },
  lines('qty'),
  {
    isReturn: true,
    listedAs: 'salesOrderReturn',
    source: () => order,
    allows(world) {
      const left = gone(world)
      return (bill, line) => left(bill.billCode, line.seq)
    },
    takesOver: (source) => ({
      saleRtoDelivery: addressOf(source),
      returnDate: new Date().toISOString(),
      returnType: 1,
      returnTypeName: '质量问题',
    }),
    mayReturn: mayReturn(() => [inbound]),
    demo: (world) => demoReturns(world, order, saleReturn),
  },
)
export const inbound: SaleKind = movingKind(
  {
    file: 'invRtoInbound',
    prefix: 'XR',
    pageKey: 'soldReturnInStock',
    name: '销售退货入库单',
    billType: 8,
    labelType: 8,
  },
  lines('qty', 'invRtoInboundUniques'),
  1,
  {
    isReturn: true,
    source: () => saleReturn,
    allows: () => (_return, line) => line.qty,
    checkCodes: mustComeFromCustomer,
  },
)
export const change: SaleKind = kindOf(
  { file: 'saleSoChange', prefix: 'XB', pageKey: 'saleSoChange' },
  {
    sBillCode: '',
    responsibilityAttributionId: 0,
    responsibilityAttributionName: '',
    changeFieldId: 0,
    changeFieldName: '',
  },
  lines('cancelQty', 'codes', {
    soDtlId: 0,
    sBillCode: '',
    qty: 0,
    surplusQty: 0,
    downPayment: 0,
    changeFieldValue: '',
    orgChangeFieldValue: '',
    targetQty: 0,
    cancelDownPayment: 0,
  }),
  {
    // A change order shows the prices of its orders and doesn't change them.
    settle: (bill, by) => mustSeeOrders(by, order, bill.lines),
    checkLines: (bill, world) => checkChanges(world, bill, order, shipment),
    isReady: (bill, world) => checkChanges(world, bill, order, shipment),
    afterStatusChange: (bill, world) => cancel(world, bill, order),
  },
)

export const saleKinds = { order, shipment, outbound, saleReturn, inbound, change }
