import type { Bill, Line } from '../engine/kind'
import { goodsOf, total } from '../engine/views'
import type { World } from '../world'
import { buyOutPriced } from './buyOutPrices'
import { billsMadeFrom } from './progress'
import { request, transferOut } from './transfer'

/** The lines of an order, with what has left for the shop. */
export function buyOutLine(world: World, bill: Bill) {
  const transfers = billsMadeFrom(world, request, bill.billCode).flatMap((asked) =>
    billsMadeFrom(world, transferOut, asked.billCode),
  )
  const shipped = transfers.filter((transfer) => transfer.outBillStatus === 4).flatMap((transfer) => transfer.lines)
  return (line: Line) => {
    const { barcode: _barcode, ...goods } = goodsOf(world, line)
    return {
      ...goods,
      ...line,
      ...buyOutPriced(world, bill, line),
      orderId: bill.id,
      specification: goods.specName,
      sizeName: goods.size,
      shipmentQty: total(
        shipped.filter(({ skuId }) => skuId === line.skuId),
        'outQty',
      ),
      returnQty: 0,
    }
  }
}
