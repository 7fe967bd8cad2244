import { mustWorkFor } from '../../engine/ownership'
import { refuse, service, type Request, type Asking } from '../../service'
import { findFoodOrders, foodOrders, advanceFoodOrder, takeFoodOrderCounts } from '../../till/foodOrders'
import { paymentUsedFor } from '../../till/gateway'
import { newHandoverCode } from '../../till/handovers'
import { salesByGoods, salesByOrder } from '../../till/inquiry'
import { newBillCode, orders, refusedOrders } from '../../till/orders'
import { printValue } from '../../till/orderViews'
import { createOrder, checkCashierFields } from '../../till/createOrder'
import { soldOrder } from '../../till/returns'
import { atTill } from '../../till/access'

const order = ({ input, world }: Request, field: 'id' | 'billCode') =>
  [...orders(world), ...foodOrders(world)].find((other) => String(other[field]) === String(input[field])) ??
  refuse('订单不存在')

/**
 * Requests that name orders by id are only for the people of the order's shop. With a bill number, goods can be
 * returned in any shop.
 */
function ordersAsked({ input, world }: Asking) {
  const ids = [input.id ?? [], input.posOrderId ?? [], input.posOrderIds ?? []].flat().map(Number)
  const found = [...orders(world), ...foodOrders(world)].filter(({ id }) => ids.includes(id))
  return [...found, input.sdPosOrderInputDto ?? []].flat()
}

export default service(atTill(ordersAsked), {
  GetBillCode: ({ input, world }) => (String(input.billCodeTpye) === '4' ? newHandoverCode(world) : newBillCode(world)),
  Create({ input, user, world }) {
    const sentOrder = input.sdPosOrderInputDto
    try {
      checkCashierFields(world, input)
      mustWorkFor({ user, world }, sentOrder.stockID)
      // Callers that need the order's id search for its number.
      return { billCode: createOrder(world, user, input).billCode }
    } catch (error) {
      // If the order already exists, the till has only sent it again because the first answer was lost.
      if (!orders(world).some(({ billCode }) => billCode === sentOrder.billCode))
        refusedOrders(world).push({ order: sentOrder, why: (error as Error).message })
      throw error
    }
  },
  AppQueryOnDuty: salesByOrder,
  AppQueryOnDutyDtls: salesByGoods,
  GetAppQueryOnDutyInfo: ({ input, world }) =>
    soldOrder(
      world,
      orders(world).find(({ billCode }) => billCode.toLowerCase() === String(input.billNo).toLowerCase()) ??
        refuse('订单不存在'),
      input,
    ),
  UpdateOrderRemark(request) {
    order(request, 'id').remark = String(request.input.remark ?? '')
  },
  /** Failed refunds that the office has to deal with. */
  UpdateRefundFailedOder(request) {
    const found = order(request, 'billCode')
    found.refunds = [...((found.refunds as object[] | undefined) ?? []), { ...(request.body as object) }]
  },
  /** Notes the number of a handwritten invoice. */
  UpdateInvoiceStatus(request) {
    order(request, 'id').invoiceCode = String(request.input.invoiceCode ?? '')
  },
  GetSourceBillNo: (request) =>
    order(request, 'billCode').detailList.find((line) => Number(line.qty) < 0 && line.sourceBillNo)?.sourceBillNo ??
    null,
  GetPayOutBill: ({ input, world }) => paymentUsedFor(world, input.outTradeNo),
  /** Finds codes that can't be sold because they are sold already, and codes that can't be returned because they were not sold. */
  CheckUniqueMgt({ input, world }) {
    /** How often each piece was sold, less how often it was returned. */
    const netSalesByCode = new Map<string, number>()
    for (const line of orders(world).flatMap(({ detailList }) => detailList))
      for (const { productUniqueCode } of (line.sdPosOrderUniqueDto ?? []) as { productUniqueCode: string }[]) {
        const code = productUniqueCode.toLowerCase()
        netSalesByCode.set(code, (netSalesByCode.get(code) ?? 0) + Math.sign(line.qty))
      }
    const wasSold = (code: string) => (netSalesByCode.get(code.toLowerCase()) ?? 0) > 0
    return {
      saleProductUniqueCode: (input.saleProductUniqueCode as string[]).filter(wasSold),
      refundProductUniqueCode: (input.refundProductUniqueCode as string[]).filter((code) => !wasSold(code)),
    }
  },
  GetOrderPrintValue: (request) => printValue(request.world, order(request, 'id')),
  UpdateOrderPrintCount(request) {
    order(request, 'billCode').printCount++
  },
  AddLogInfo: () => null,
  // Orders that guests have made by phone.
  QueryQrFoodOrderList: ({ input, world }) => findFoodOrders(world, input),
  QueryQrFoodOrderCountNew: ({ input, world }) => takeFoodOrderCounts(world, Number(input.counterId)),
  /** Orders that a colleague has accepted meanwhile are missing in the answer. */
  BatchUpdateQrFoodStatus: ({ input, world }) =>
    foodOrders(world)
      .filter((one) => (input.posOrderIds as number[]).includes(one.id) && advanceFoodOrder(one, 403))
      .map(({ id }) => id),
  UpdateQrFoodStatus({ input, world }) {
    const foodOrder = foodOrders(world).find(({ id }) => id === input.posOrderId) ?? refuse('订单不存在')
    if (!advanceFoodOrder(foodOrder, Number(input.status)))
      refuse(
        { 402: '该订单还没有接单', 403: '该订单已被接单', 404: '该订单已完成', 406: '该订单已退款' }[
          foodOrder.saleTypeId
        ],
      )
  },
})
