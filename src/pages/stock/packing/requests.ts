import { call } from '@/api'
import type { PageOfRows } from '@/components'
import type { Box, BoxLine, OrderLine, PickUpOrder } from './packing'

export const path = (method: string) => `InvPickUpOrderManagement/${method}`

export const getOrderInfo = (billCode: string, options?: { quiet: boolean }) =>
  call.get<PickUpOrder>('inventoryPort', path('GetByBillCode'), { billCode }, options)

/** The order's lines for these goods, as they stand now. */
export async function findLines(
  id: number,
  skuOrBarcode: string,
  maxResultCount: number,
  options?: { quiet: boolean },
) {
  const ask = {
    id,
    productCode: '',
    productName: '',
    skuOrBarcode,
    skipCount: 0,
    maxResultCount,
  }
  const { pagedResultDtoList } = await call.post<{ pagedResultDtoList: PageOfRows<OrderLine> }>(
    'inventoryPort',
    path('ProductPaging'),
    ask,
    options,
  )
  return pagedResultDtoList.items
}

/** The order's box of this code, if there is one. */
export async function findBox(id: number, accurateBoxCode: string) {
  const ask = { id, accurateBoxCode, skipCount: 0, maxResultCount: 1 }
  const { items } = await call.post<PageOfRows<Box>>('inventoryPort', path('BoxPaging'), ask)
  return items[0] as Box | undefined
}

/** What lies in a box that the back end has. */
export async function linesIn(id: number, box: Box): Promise<BoxLine[]> {
  const { items } = await call.post<{ items: Omit<BoxLine, 'boxCode'>[] }>('inventoryPort', path('QueryPickUpBoxDtl'), {
    id,
    boxIds: [box.id],
  })
  return items.map((line) => ({ ...line, boxCode: box.boxCode }))
}
