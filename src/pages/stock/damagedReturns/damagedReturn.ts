import { call, rowsFrom } from '@/api'
import { FLOAT_CALC, GET_DAY } from '@/common'
import type { BillHeader, BillKind, RecentBill } from '@/bills/bill'
import { linesFrom, type BillLine, type LineChanges } from '@/bills/lines'
import type { AddedGoods } from '@/bills/questions'
import type { Status } from '@/bills/review'
import { creatorOf, type ReturnSums } from './assumed'

export const pageKey = 'disabilityReturnApplication'

export interface ReturnHeader extends BillHeader {
  ouId: number | ''
  ouName: string
  stockId: number | ''
  stockName: string
  status: Status
  billStatus: Status
  remark: string
}

/** A line of damaged goods. */
export interface ReturnLine extends BillLine {
  /** The request that it belongs to. */
  defectreqId?: number
  reason?: string
  specGroupValue?: string
  picturePath?: string
  picturePaths?: string[] | null
}

/** The changes, with the field names of this service. */
export const lineChangeFields = ({ add = [], upd = [], del = [] }: LineChanges) => ({
  dtlCreateDtoList: add,
  dtlUpdateDtoList: upd,
  dtlDeleteDtoList: del.map((line) => line.id),
})

/** Goods entered by hand, with what they cost. */
export function withPrice({ discount = 1, ...row }: AddedGoods): BillLine {
  const payPrice = FLOAT_CALC.multiply(row.retailPrice ?? 0, discount)
  return { ...row, id: row.id ?? 0, discount, payPrice, retailAmount: FLOAT_CALC.multiply(row.qty, payPrice) }
}

/** A request to return damaged goods. Each line has its reason and its photos. */
export const damagedReturn: BillKind<ReturnHeader> = {
  pageKey,
  qtyKey: 'qty',
  hasCodes: true,
  parameters: { own: {}, bill: { Sys0084: '1' }, ouOf: (header) => header.ouId },
  newHeader: () => ({
    id: 0,
    billCode: '',
    ouId: '',
    ouName: '',
    stockId: '',
    stockName: '',
    status: '',
    billStatus: '',
    remark: 'APP生成',
  }),
  statusOf: (header) => header.status,
  creatorOf,
  fetchHeader: (id) => call.get('inventoryPort', 'InvDefectreqManagement/GetInvDefectReq', { id }),

  async fetchLines(defectReqId, skipCount) {
    const { totals, ...page } = linesFrom<ReturnSums>(
      await call.get('inventoryPort', 'InvDefectreqManagement/GetInvDefectReqDetail', {
        defectReqId,
        skuInfo: '',
        searchSku: '',
        skipCount,
        maxResultCount: 50,
      }),
      { skipCount },
    )
    const pageQty = page.items.reduce((sum, { qty }) => FLOAT_CALC.add(sum, Number(qty || 0)), 0)
    // A scanned piece has a line of its own.
    const furtherQty = page.totalCount - skipCount - page.items.length
    return { ...page, totalQty: Number(totals.qty ?? pageQty + furtherQty) }
  },

  async recent({ ouId, stockId }, since) {
    interface Row extends Omit<RecentBill, 'text'> {
      stockName: string
      qty: number
    }
    const rows = rowsFrom<Row>(
      await call.post('inventoryPort', 'InvDefectreqManagement/QueryData', {
        RouteName: pageKey,
        OutIds: [ouId],
        StockIds: [stockId],
        Status: [],
        CreateDtStart: since,
        CreateDtEnd: GET_DAY(0, 'end'),
        SkipCount: 0,
        MaxResultCount: 50,
      }),
    )
    return rows.map((row) => ({ ...row, text: `${row.stockName} × ${row.qty}` }))
  },

  check(header, _lines, t) {
    if (!header.ouId) return { field: 'ou', text: t('PleaseBusinessOu', '请选择业务组织!') }
    if (!header.stockId) return { field: 'stock', text: t('Warehouse_cant_be_empty', '请选择仓库名称!') }
  },

  save: (header, changes) =>
    (header.id ? call.put : call.post)('inventoryPort', `InvDefectreqManagement/${header.id ? 'Update' : 'Create'}`, {
      ...header,
      ...lineChangeFields(changes),
      debounce: true,
    }),
}
