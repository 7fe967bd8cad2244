import { call, rowsFrom } from '@/api'
import { FLOAT_CALC, serverTime } from '@/common'
import {
  recentDays,
  transferFields,
  transferRecord,
  type BillKind,
  type RecentBill,
  type TransferHeader,
} from '@/bills/bill'
import type { BillLine } from '@/bills/lines'
import { SET_BUTTONS } from '@/bills/review'

/** The number of this kind of bill in the back end's checks. */
export const billType = 13

const numbers = ['moveModeId', 'transportModeId', 'logisticsId', 'outBillStatus', 'freight'] as const

/** A line with this quantity, and the amount that follows from it. Nothing has arrived yet. */
export const withOutQty = (line: BillLine, qty: number): BillLine => ({
  ...line,
  outQty: qty,
  outAmount: FLOAT_CALC.multiply(qty, line.retailPrice ?? 0),
  inQty: 0,
  inAmount: 0,
})

/** The bills between the same warehouses. */
async function recent({ outStockId, inStockId, outdate }: TransferHeader, since: Date): Promise<RecentBill[]> {
  interface Row extends Omit<RecentBill, 'text'> {
    outStockName: string
    inStockName: string
    outQty: number
  }
  const [from, to] = recentDays(since, outdate)
  const rows = rowsFrom<Row>(
    await call.post('inventoryPort', 'InvMoveInoutManagement/QueryMoveInoutData', {
      RouteName: 'transferOutOfStock',
      OutStockId: [outStockId],
      InStockId: [inStockId],
      BusinessStatus: [],
      Status: [],
      OutDateStart: from,
      OutDateEnd: to,
      SkipCount: 0,
      MaxResultCount: 50,
    }),
  )
  return rows.map((row) => ({
    ...row,
    text: `${row.outStockName} → ${row.inStockName} × ${row.outQty}`,
  }))
}

export const transferOut: BillKind<TransferHeader> = {
  pageKey: 'transferOutOfStock',
  qtyKey: 'outQty',
  hasCodes: true,
  prices: { seenBy: 'granted' },
  parameters: {
    own: { KC0022: '', KC0025: '0', KC0042: '0', KC0072: '1' },
    bill: {
      Sys0001: '',
      Sys0005: '',
      Sys0009: '',
      Sys0011: '',
      Sys0025: '',
      Sys_batchmanagement: '',
      Sys0037: '',
      KC0043: '',
      Sys0084: '1',
      KC0083: '',
    },
    ouOf: (header) => header.outOuId,
  },
  newHeader: () => ({
    ...transferFields,
    id: 0,
    billCode: '',
    sBillNo: '',
    moveTypeId: '',
    outBillStatus: '',
    outOuId: '',
    outOuName: '',
    outStockId: '',
    outStockName: '',
    inOuId: '',
    inOuIdName: '',
    inStockId: '',
    inStockName: '',
    outdate: serverTime(),
    indate: serverTime(),
    remark: 'APP生成',
  }),
  statusOf: (header) => header.outBillStatus,
  creatorOf: (header) => header.createrId,
  fetchHeader: transferRecord.header,
  fetchLines: (id, skipCount, maxResultCount = 50) => transferRecord.lines({ id, skipCount, maxResultCount }),
  recent,

  check(header, lines, t) {
    if (!header.outOuId) return { field: 'outOu', text: t('PleaseSelectTransferOutO', '请选择调出组织!') }
    if (!header.outStockId) return { field: 'outStock', text: t('PleaseSelectTransferOutStore', '请选择调出仓库!') }
    if (!header.inOuId)
      return { field: 'inOu', text: t('PleaseSelect1', '请选择调入组织!', t('transferToOrganization', '调入组织')) }
    if (!header.inStockId) return { field: 'inStock', text: t('PleaseSelectTransferInStore', '请选择调入仓库!') }
    if (lines.some((line) => line.rowStatus !== 'del' && line.outQty === ''))
      return t('quantityCannotBeEmptyor0', '明细数量不能为空!')
  },

  save(header, changes) {
    const body = transferRecord.body(header, changes)
    // The service expects ids and the status as numbers: 0 if nothing is chosen.
    const asNumbers = Object.fromEntries(numbers.map((field) => [field, Number(header[field] ?? 0)]))
    const send = header.id ? call.put : call.post
    return send('inventoryPort', `InvMoveInoutManagement/${header.id ? 'Update' : 'MoveInoutCreate'}`, {
      ...body,
      ...asNumbers,
    })
  },
}

/** A quick transfer is only saved here; the rest happens elsewhere. */
export const quickTransfer: typeof transferOut = {
  ...transferOut,
  buttonsFor: (status) => SET_BUTTONS(status).filter((button) => button.event === 'save'),
}
