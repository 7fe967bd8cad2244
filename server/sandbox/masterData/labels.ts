import { arrival, purchaseOrder, returnOrder, returnOut, stockIn } from '../bills/purchase/kinds'
import { request } from '../bills/request'
import { transferIn, transferOut } from '../bills/transfer'
import { billsOf } from '../engine/bills'
import type { BillKind } from '../engine/kind'
import { fitting, like, pageOf } from '../engine/list'
import { productRow } from '../engine/products'
import { refuse, type Method } from '../service'
import { saleKinds } from '../wholesale/kinds'
import { catalogue } from '../world/catalogue'
import { forOffice } from './engine'

/** The bills whose goods are labelled, by the numbers of the label page. */
const kinds: Record<number, BillKind> = {
  801: purchaseOrder,
  802: arrival,
  2: stockIn,
  804: returnOrder,
  6: returnOut,
  11: request,
  12: transferIn,
  13: transferOut,
  3: saleKinds.shipment,
  7: saleKinds.saleReturn,
  9: saleKinds.order,
  4: saleKinds.outbound,
  8: saleKinds.inbound,
}

/** The goods of one bill, each with its quantity. */
export const labelLines: Method = forOffice(({ input, world }) => {
  const kind = kinds[Number(input.billType)] ?? refuse('单据类型不存在')
  const code = String(input.billCode ?? '')
    .trim()
    .toLowerCase()
  const bill =
    billsOf(world, kind).find(({ billCode }) => String(billCode).toLowerCase() === code) ??
    refuse(`单据 ${input.billCode} 不存在`)
  const { sku } = catalogue(world)
  const lines = bill.lines.map((line) => ({
    ...productRow(world, sku(line.skuId), { isContainsImage: true }),
    id: line.id,
    billQty: Number(line[kind.lines.qty]) || 0,
  }))
  return pageOf(
    fitting(lines, input, { productCode: like('productCode'), productName: like('productName') }),
    input,
    (line) => line,
  )
})
