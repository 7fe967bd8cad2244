import { call, rowsFrom } from '@/api'
import { storedFamily } from '@/platform'
import { rowsOf, stockRequest } from '@/select'

/**
 * An operation that waits until a warehouse has sent the goods. It is stored until the back end has accepted it, whoever signs in
 * meanwhile, and survives a killed app.
 */
export interface Pending {
  operateType: 2 | 4
  orderId: number
  ouId: number
  /** The order number that warehouses use. */
  orderNo?: string
  /** The id of the delivery note. If choosing the warehouse got no answer, it is found by the order number. */
  noteId?: number
  /** The order's state when the operation was sent without an answer. */
  sentAt?: string
}
export const machineParams = storedFamily<Pending>('machineParams:', { in: 'large', until: 'removed' })

async function noteOf(orderNo: string) {
  const notes = rowsFrom<{ id: number; transCode?: string }>(
    await call.post(
      'omsPort',
      'OmsDnOmniManagement/DnOmniResult',
      { routeName: 'allChannelsInvoice', transCode: orderNo, skipCount: 0, maxResultCount: 10 },
      { quiet: true },
    ),
  )
  return notes.find(({ transCode }) => transCode === orderNo)?.id
}

/** Whether the goods have left, according to the note, whoever sent them and whenever this page is shown again. */
export async function areGoodsShipped({ orderNo, noteId }: Pending) {
  const id = noteId ?? (orderNo && (await noteOf(orderNo)))
  if (!id) return false
  const note = await call.get<{ transStatus?: number; soExtDto?: { businessStatus?: number } | null }>(
    'omsPort',
    'OmsDnOmniManagement/GetDnOmniResultDtl',
    { id },
    { quiet: true },
  )
  const status = Number(note.soExtDto?.businessStatus)
  // Goods that wait for their shipment (status 4 to 6) haven't left yet, even if the note's own status is 6.
  return status === 7 || (note.transStatus === 6 && ![4, 5, 6].includes(status))
}

export interface Warehouse {
  cloudTacticId: number
  ouId: number
  stockId: number
  stockName?: string
  qty?: number
}
interface Note {
  id: number
  ouId: number
  billCode: string
}
export async function stocksOf(transCode: string) {
  const warehouses = rowsFrom<Warehouse>(
    await call.get('omsPort', 'OmsPublicManagement/GetCloudStockListByTransCode', { transCode }),
  )
  if (warehouses.every(({ stockName }) => stockName)) return warehouses
  // Users can't choose by ids alone, so the names are loaded.
  const OuIdList = [...new Set(warehouses.map(({ ouId }) => ouId))]
  const stockRows = await rowsOf(stockRequest('', { OuIdList })).catch(() => [])
  return warehouses.map(({ stockName, ...stock }) => ({
    ...stock,
    stockName:
      stockName || String(stockRows.find(({ id }) => Number(id) === Number(stock.stockId))?.stockName ?? stock.stockId),
  }))
}
export const sendFrom = async (
  transCode: string,
  { cloudTacticId, ouId: deliveryOuId, stockId: deliveryStockId }: Warehouse,
) =>
  rowsFrom<Note>(
    await call.post('omsPort', 'OmsSoOmniDispatchManagement/UpdateDipatchForSendByTransCode', {
      isBatch: false,
      isOrderDis: true,
      userTerminalType: 1,
      input: [{ transCode, cloudTacticId, deliveryOuId, deliveryStockId, updadeDispathReason: '' }],
    }),
  )
