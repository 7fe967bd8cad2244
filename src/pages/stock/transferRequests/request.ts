import { call, rowsFrom } from '@/api'
import { FLOAT_CALC, serverTime } from '@/common'
import { recentDays, type BillKind, type LinePage, type RecentBill } from '@/bills/bill'
import { receivingInfo, type ReceivingFields, type TwoSided } from '@/bills/header'
import { linesFrom, type BillLine } from '@/bills/lines'
import type { Status } from '@/bills/review'

/** The number of this kind of bill in the back end's checks. */
export const billType = 11

export interface RequestHeader extends TwoSided, ReceivingFields {
  status: Status
  preOutDate?: string | Date
  moveModeId?: number | ''
  moveModeName?: string
  businessStatus?: number
  /** How far the goods are: not out yet, on their way, arrived. */
  outStatus: number
  qty?: number
  retailAmount?: number
  outQty?: number
  inOuName: string
  ouId?: number
  /** 29: made from returns of damaged goods. */
  sBillTypeid?: number
  /** The sending organisation is fixed. */
  kc0005?: boolean
  brandId?: number
}

const numbers = ['moveModeId', 'transportModeId', 'logisticsId', 'status'] as const

/** A line with this quantity, and the amounts that follow from it. Scanned goods have no discount. */
export function withQty(line: BillLine, qty: number): BillLine {
  const payPrice = FLOAT_CALC.multiply(line.retailPrice ?? 0, Number(line.discount ?? 1))
  return { ...line, qty, payPrice, retailAmount: FLOAT_CALC.multiply(qty, payPrice) }
}

interface LineQuestion {
  id: number
  skipCount?: number
  maxResultCount?: number
  productOrSku?: string
  skuOrBarcode?: string
}

/** Fifty lines, or those of one code. */
export const askLines = async (question: LineQuestion) =>
  linesFrom<{ qty?: number; retailAmount?: number }>(
    await call.post('inventoryPort', 'InvMovereqManagement/Paging', {
      productOrSku: '',
      skipCount: 0,
      maxResultCount: 50,
      ...question,
    }),
    question,
  )

async function fetchLines(id: number, skipCount: number, maxResultCount = 50): Promise<LinePage> {
  const { totals, ...page } = await askLines({ id, skipCount, maxResultCount })
  return { ...page, totalQty: Number(totals.qty ?? 0) }
}

/** The requests between the same warehouses. */
async function recent({ outStockId, inStockId, billDate }: RequestHeader, since: Date): Promise<RecentBill[]> {
  interface Row extends Omit<RecentBill, 'text'> {
    outStockName: string
    inStockName: string
    qty: number
  }
  const [from, to] = recentDays(since, billDate)
  const rows = rowsFrom<Row>(
    await call.post('inventoryPort', 'InvMovereqManagement/QueryData', {
      RouteName: 'applicationForAllocation',
      OutStockId: [outStockId],
      InStockId: [inStockId],
      BusinessStatus: [],
      Status: [],
      BillTimeStart: from,
      BillTimeEnd: to,
      SkipCount: 0,
      MaxResultCount: 50,
    }),
  )
  return rows.map((row) => ({ ...row, text: `${row.outStockName} → ${row.inStockName} × ${row.qty}` }))
}

export const request: BillKind<RequestHeader> = {
  pageKey: 'applicationForAllocation',
  qtyKey: 'qty',
  hasCodes: false,
  prices: { seenBy: 'granted' },
  parameters: {
    own: { KC0022: '', KC0023: '0', KC0042: '0', KC0072: '1' },
    bill: { Sys0001: '', Sys0003: '', Sys0005: '', Sys0009: '', Sys0084: '1' },
    ouOf: (header) => header.outOuId,
  },
  newHeader: () => ({
    ...receivingInfo(),
    id: 0,
    billCode: '',
    manualCode: '',
    outOuId: '',
    outOuName: '',
    outStockId: '',
    outStockName: '',
    inOuId: '',
    inOuName: '',
    inStockId: '',
    inStockName: '',
    moveModeId: 0,
    moveModeName: '',
    billDate: serverTime(),
    preOutDate: serverTime(),
    status: '',
    businessStatus: 1,
    outStatus: 1,
    qty: 0,
    retailAmount: 0,
    outQty: 0,
    remark: 'APP生成',
  }),
  statusOf: (header) => header.status,
  creatorOf: (header) => header.createrId,
  fetchHeader: (id) => call.get('inventoryPort', 'InvMovereqManagement/Get', { id }),
  fetchLines,
  recent,

  check({ outOuId, outStockId, inOuId, inStockId }, _lines, t) {
    if (!outOuId)
      return { field: 'outOu', text: t('PleaseSelect1', '请选择调出组织!', t('organizationOut', '调出组织')) }
    if (!outStockId)
      return { field: 'outStock', text: t('PleaseSelect1', '请选择调出仓库!', t('transferStockName', '调出仓库')) }
    if (!inOuId)
      return { field: 'inOu', text: t('PleaseSelect1', '请选择调入组织!', t('transferToOrganization', '调入组织')) }
    if (!inStockId)
      return { field: 'inStock', text: t('PleaseSelect1', '请选择调入仓库!', t('inStockName', '调入仓库')) }
    // A shop may be named as its own supplier.
    if (outStockId === inStockId) return { field: 'inStock', text: t('invCantSame', '调出仓库与调入仓库不能相同') }
  },

  save(header, { add = [], upd = [], del = [] }) {
    const send = header.id ? call.put : call.post
    return send('inventoryPort', `InvMovereqManagement/${header.id ? 'Update' : 'Create'}`, {
      ...header,
      // The service expects numbers here: 0 if nothing is chosen.
      ...Object.fromEntries(numbers.map((field) => [field, Number(header[field] ?? 0)])),
      reqDtlCreateDtoList: add,
      reqDtlUpdateDtoList: upd.map((line) => ({ ...line, qty: line.qty || 0 })),
      reqDtlDeleteDtoList: del.map((line) => line.id),
      debounce: true,
    })
  },
}
