import { kindWith } from '../bills/kinds'
import { billsOf } from '../engine/bills'
import { fitting, like, pageOf } from '../engine/list'
import { productRow } from '../engine/products'
import { refuse, type Method } from '../service'
import { catalogue } from '../world/catalogue'
import { forOffice } from './engine'

/** The goods of one bill, each with its quantity. */
export const labelLines: Method = forOffice(({ input, world }) => {
  const kind = kindWith('labelType', input.billType)
  const code = String(input.billCode ?? '')
    .trim()
    .toLowerCase()
  const bill =
    billsOf(world, kind).find(({ billCode }) => String(billCode).toLowerCase() === code) ??
    refuse(`单据 ${input.billCode} 不存在`)
  const { sku } = catalogue(world)
  const lines = bill.lines.map((line) => ({
    ...productRow(world, sku(line.skuId), { isContainsImage: true, isContainsSpecValueDtl: true }),
    id: line.id,
    billQty: Number(line[kind.lines.qty]) || 0,
  }))
  return pageOf(
    fitting(lines, input, { productCode: like('productCode'), productName: like('productName') }),
    input,
    (line) => line,
  )
})
