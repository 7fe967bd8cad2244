import { call, rowsFrom } from '@/api'
import { storedFamily } from '@/platform'

/**
 * An operation that waits until a warehouse has sent the goods. It is stored until the back end has accepted it, whoever signs in
 * meanwhile, and survives a killed app.
 */
export interface Pending {
  operateType: 2 | 4
  orderId: number
  ouId: number
  /** The number by which warehouses know the order. */
  orderNo?: string
  /** The delivery note. When choosing the warehouse got no answer, it is found by the order. */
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

/** The note says what a shop or warehouse has sent, whoever sent it and whenever this page is shown again. */
export async function hasGone({ orderNo, noteId }: Pending) {
  const id = noteId ?? (orderNo && (await noteOf(orderNo)))
  if (!id) return false
  const note = await call.get<{ transStatus?: number; soExtDto?: { businessStatus?: number } | null }>(
    'omsPort',
    'OmsDnOmniManagement/GetDnOmniResultDtl',
    { id },
    { quiet: true },
  )
  const status = note.soExtDto?.businessStatus ?? 0
  // From 4 to 6 it waits for its shipment, whatever else is said of it.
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
  const found = rowsFrom<Warehouse>(
    await call.get('omsPort', 'OmsPublicManagement/GetCloudStockListByTransCode', { transCode }),
  )
  if (found.every(({ stockName }) => stockName)) return found
  // It may have only their ids: nobody can choose by those.
  const OuIdList = [...new Set(found.map(({ ouId }) => ouId))]
  const question = { OuIdList, Status: 1, SearchKey: '', SkipCount: 0, MaxResultCount: 999 }
  const named = await call
    .post<object>('basicPort', 'StockManagement/GetAllForSelect', question, { quiet: true })
    .then(rowsFrom<{ id: number; stockName: string }>, () => [])
  const nameOf = ({ stockId }: Warehouse) => named.find(({ id }) => id === stockId)?.stockName ?? String(stockId)
  return found.map((stock) => ({ ...stock, stockName: stock.stockName || nameOf(stock) }))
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
