import { call, findRow, rowsFrom } from '@/api'
import type { Box, BoxLine, OrderLine, PickUpOrder } from './packing'

export const path = (method: string) => `InvPickUpOrderManagement/${method}`

/** The answer has no order code, so the requested one is kept. */
export async function getOrderInfo(billCode: string, options?: { quiet: boolean }): Promise<PickUpOrder> {
  const order = await call.get<PickUpOrder>('inventoryPort', path('GetByBillCode'), { billCode }, options)
  const [qty, pickUpQty, boxQty] = [order.qty, order.pickUpQty, order.boxQty].map((value) => Number(value ?? 0))
  return { ...order, qty, pickUpQty, boxQty, billCode: order.billCode || billCode }
}

/** The order's lines for these goods, as they stand now. */
export async function findLines(
  id: number,
  skuOrBarcode: string,
  maxResultCount: number,
  options?: { quiet: boolean },
) {
  const query = {
    id,
    productCode: '',
    productName: '',
    skuOrBarcode,
    skipCount: 0,
    maxResultCount,
  }
  return rowsFrom<OrderLine>(await call.post('inventoryPort', path('ProductPaging'), query, options))
}

/** The order's line for one SKU. */
export const findLine = (id: number, { skuId, skuCode }: Pick<OrderLine, 'skuId' | 'skuCode'>) =>
  findRow((count) => findLines(id, skuCode, count), 1, 'skuId', skuId)

/** The order's box of this code, if there is one. */
export async function findBox(id: number, accurateBoxCode: string) {
  const query = { id, accurateBoxCode, skipCount: 0, maxResultCount: 1 }
  const [box] = rowsFrom<Box>(await call.post('inventoryPort', path('BoxPaging'), query))
  return box as Box | undefined
}

/** The lines in a box that the back end has. */
export async function linesIn(id: number, box: Box): Promise<BoxLine[]> {
  const query = { id, boxIds: [box.id] }
  const lines = rowsFrom<Omit<BoxLine, 'boxCode'>>(await call.post('inventoryPort', path('QueryPickUpBoxDtl'), query))
  return lines.map((line) => ({ ...line, boxCode: box.boxCode }))
}
