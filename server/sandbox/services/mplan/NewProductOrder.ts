import { newProduct, newProductLine, newProductPriced } from '../../bills/newProduct'
import { orderMethods, orderRow } from '../../bills/wholeOrder'
import { findBill } from '../../engine/bills'
import { rowsOf } from '../../engine/lines'
import { reviewOf } from '../../engine/review'
import { deleteOf } from '../../engine/save'
import { anyCase, service } from '../../service'

const { write, GetList } = orderMethods(newProduct, newProductPriced)
const { Send, AntiSend, Audit, Retrieval } = reviewOf(newProduct)

export default service({
  GetList,
  Get: ({ input, world }) => orderRow(world, findBill(world, newProduct, input.id), newProductPriced),
  GetHorizontalDtl({ input, world }) {
    const bill = findBill(world, newProduct, input.id)
    return bill.lines.map(newProductLine(world, bill))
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
