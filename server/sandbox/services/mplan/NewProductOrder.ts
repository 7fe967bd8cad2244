import { newProduct, newProductLine, newProductPriced } from '../../bills/newProduct'
import { orderMethods, orderRow } from '../../bills/wholeOrder'
import { rowsOf } from '../../engine/lines'
import { ownBill } from '../../engine/ownership'
import { reviewOf } from '../../engine/review'
import { deleteOf } from '../../engine/save'
import { anyCase, service } from '../../service'

const { write, GetList } = orderMethods(newProduct, newProductPriced)
const { Send, AntiSend, Audit, Retrieval } = reviewOf(newProduct)

export default service(['ShopTools'], {
  GetList,
  Get: (request) => orderRow(request.world, ownBill(request, newProduct, request.input.id), newProductPriced),
  GetHorizontalDtl(request) {
    const bill = ownBill(request, newProduct, request.input.id)
    return bill.lines.map(newProductLine(request.world, bill))
  },
  Create2: write,
  Update2: write,
  Send,
  AntiSend,
  Audit,
  Retrieval,
  BatchDelete(request) {
    for (const row of rowsOf(request.body)) deleteOf(newProduct)({ ...request, input: anyCase(row) })
  },
})
