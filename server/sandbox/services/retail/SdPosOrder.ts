import { refuse, service, type Request } from '../../service'
import { orderPaidBy } from '../../till/gateway'
import { newHandoverCode } from '../../till/handovers'
import { salesByGoods, salesByOrder } from '../../till/inquiry'
import { createOrder, newBillCode, orders, printValue } from '../../till/orders'
import { soldOrder } from '../../till/returns'

const order = ({ input, world }: Request, field: 'id' | 'billCode') =>
  orders(world).find((other) => String(other[field]) === String(input[field])) ?? refuse('订单不存在')

export default service({
  GetBillCode: ({ input, world }) => (String(input.billCodeTpye) === '4' ? newHandoverCode(world) : newBillCode(world)),
  Create({ input, user, world }) {
    const { id, billCode } = createOrder(world, user, input)
    return { id, billCode }
  },
  AppQueryOnDuty: ({ input, world }) => salesByOrder(world, input),
  AppQueryOnDutyDtls: ({ input, world }) => salesByGoods(world, input),
  GetAppQueryOnDutyInfo: ({ input, world }) => soldOrder(world, orders(world).find(({ billCode }) => billCode === input.billNo) ?? refuse('订单不存在'), input),
  UpdateOrderRemark(request) {
    order(request, 'id').remark = String(request.input.remark ?? '')
  },
  /** What the office has to look after. */
  UpdateRefundFailedOder(request) {
    const found = order(request, 'billCode')
    found.refunds = [...((found.refunds as object[] | undefined) ?? []), request.body as object]
  },
  GetPayOutBill: ({ input, world }) => orderPaidBy(world, input.outTradeNo)?.billCode ?? null,
  /** Of the codes to be sold those that were, and of those that come back those that weren't. */
  CheckUniqueMgt({ input, world }) {
    const sold = orders(world).flatMap(({ detailList }) => detailList.filter(({ qty }) => qty > 0).flatMap((line) => ((line.sdPosOrderUniqueDto ?? []) as { productUniqueCode: string }[]).map((one) => one.productUniqueCode.toLowerCase())))
    const wasSold = (code: string) => sold.includes(code.toLowerCase())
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
})
