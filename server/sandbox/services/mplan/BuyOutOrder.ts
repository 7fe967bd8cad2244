import { buyOutPriced } from '../../bills/buyOutPrices'
import { circulateBuyOut } from '../../bills/sources'
import { buyOutLine } from '../../bills/buyOutView'
import { buyOut } from '../../bills/transfer'
import { orderMethods, orderRow } from '../../bills/wholeOrder'
import { ownBill } from '../../engine/ownership'
import { reviewOf } from '../../engine/review'
import { mustHave } from '../../engine/rights'
import { deleteOf } from '../../engine/save'
import { service } from '../../service'

const { write, GetList } = orderMethods(buyOut, buyOutPriced)

export default service(['ShopTools'], {
  GetList,
  Get(request) {
    const { input, world } = request
    const bill = ownBill(request, buyOut, input.id)
    return { ...orderRow(world, bill, buyOutPriced), detail: bill.lines.map(buyOutLine(world, bill)) }
  },
  Create: write,
  Update: write,
  ...reviewOf(buyOut),
  Delete: deleteOf(buyOut),
  /** Makes an allocation request of what is still open. */
  Circulation({ input, user, world }) {
    mustHave(user, buyOut.pageKey, 'Circulation')
    return circulateBuyOut(world, user, ownBill({ user, world }, buyOut, input.orderId), input).id
  },
})
