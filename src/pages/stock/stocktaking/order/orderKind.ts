import { call, rowsFrom } from '@/api'
import type { BillKind, LinePage, RecentBill } from '@/bills/bill'
import { SET_BUTTONS, type Status } from '@/bills/review'
import { isRefusal } from '@/changes'
import { GET_DAY, safeJsonParse } from '@/common'
import { selectInformation } from '@/localdb'
import { askHeader, newHeader, orderPath, type OrderHeader } from '@/stocktaking'

/** The header of an order that came to the device with the master data. */
async function downloaded(id: number): Promise<OrderHeader | undefined> {
  const [row] = await selectInformation('stocktaking', { id }).catch(() => [])
  if (!row) return undefined
  const knownFields = Object.entries(row).filter(([, value]) => value !== null && value !== 'null' && value !== '')
  const flags = ['zoning', 'secondCountEnabled'] as const
  return {
    ...Object.fromEntries(knownFields),
    ...Object.fromEntries(flags.map((flag) => [flag, safeJsonParse<unknown>(row[flag], false) === true])),
  } as unknown as OrderHeader
}

/** Loads the header, or without a network its last known version. */
async function fetchHeader(id: number): Promise<OrderHeader> {
  try {
    // With a bad connection, the user mustn't wait long for the device's copy.
    return { ...newHeader(), ...(await askHeader(id, { lastKnown: true, quiet: true, timeout: 10_000 })) }
  } catch (error) {
    const known = isRefusal(error) ? undefined : await downloaded(id)
    if (!known) throw error
    return known
  }
}

/** The orders for the same warehouse. */
async function recent({ ouId, stockId }: OrderHeader, since: Date): Promise<RecentBill[]> {
  type Row = Omit<RecentBill, 'text'> & { stockName: string; firstCounter: string }
  const rows = rowsFrom<Row>(
    await call.post('inventoryPort', orderPath('QueryData'), {
      RouteName: 'stocktakingOrder',
      OuId: [ouId],
      StockId: [stockId],
      Status: [],
      CountStatus: [],
      CreatedTimeStart: since,
      CreatedTimeEnd: GET_DAY(0, 'end'),
      SkipCount: 0,
      MaxResultCount: 50,
    }),
  )
  return rows.map((row) => ({ ...row, text: `${row.stockName}，${row.firstCounter}` }))
}

/** An order's buttons. The audit comes first, and saving is left out, since its button stands elsewhere on the page. */
export const buttonsFor = (status: Status) =>
  SET_BUTTONS(status)
    .filter(({ event }) => event !== 'save')
    .sort((one, other) => Number(other.event === 'audit') - Number(one.event === 'audit'))

/** The chain's settings for an order, with their defaults. */
export const orderParameters = { own: {}, bill: { Sys0084: '1', KC0059: '', KC0080: '0' } }

/** The page decides how lines are loaded, since they are kept on the device. */
export const orderKind = (
  fetchLines: (header: Promise<OrderHeader> | undefined, skip: number) => Promise<LinePage>,
): BillKind<OrderHeader> => {
  let header: Promise<OrderHeader> | undefined
  return {
    pageKey: 'stocktakingOrder',
    qtyKey: 'firstQty',
    hasCodes: true,
    parameters: { ...orderParameters, ouOf: ({ ouId }) => ouId },
    newHeader,
    statusOf: ({ firstCheckStatus }) => firstCheckStatus,
    creatorOf: ({ createrId }) => createrId,
    fetchHeader: (id) => (header = fetchHeader(id)),
    fetchLines: (_id, skip) => fetchLines(header, skip),
    check: () => undefined,
    save: (order) =>
      (order.id ? call.put : call.post)<{ id: number }>('inventoryPort', orderPath(order.id ? 'Update' : 'Create'), {
        ...order,
        isAllSku: false,
        isNotLoadSku: true,
      }),
    recent,
  }
}
