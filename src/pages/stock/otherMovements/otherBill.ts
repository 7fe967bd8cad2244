import { call, rowsFrom, type Parameters } from '@/api'
import { recentDays, type BillKind, type LinePage, type RecentBill } from '@/bills/bill'
import type { PlacedHeader, ReceivingFields } from '@/bills/header'
import { linesFrom, type BillLine, type LineChanges } from '@/bills/lines'
import type { Status } from '@/bills/review'
import { FLOAT_CALC, SET_DECIMAL_PLACES } from '@/common'
import type { OtherKind } from './kinds'
import { newHeader } from './newHeader'

/** The type of the movement and that of its bill. Each direction has its own. */
type TypeFields = `other${'In' | 'Out'}${'Typeid' | 'TypeName' | 'Billtypeid' | 'BilltypeName'}`

export interface OtherHeader extends PlacedHeader, ReceivingFields, Partial<Record<TypeFields, unknown>> {
  status: Status
  /** How much of an application has left, or come in: 1 nothing, 2 a part, 3 all of it. */
  outStatus?: number
  inStatus?: number
  /** The party that the goods are for or from, and its type. */
  sourceObjectTypeid?: unknown
  sourceObjectTypeName?: unknown
  sourceObjectId?: unknown
  sourceObjectName?: unknown
  deptId?: unknown
  deptName?: unknown
  /** The application that a receipt was made from. */
  sBillNo?: string
  sBillTypeid?: number
}

const qtyKeyOf = ({ side, isReceipt }: OtherKind) => (isReceipt ? (`${side}Qty` as const) : 'qty')

/** A line with this quantity, its price after the discount, and what it costs, with the chain's decimals. */
export function withQty(
  kind: OtherKind,
  line: BillLine,
  qty: number,
  { Sys0004, Sys0006, Sys0009 }: Parameters,
): BillLine {
  const rounded = (value: number, places?: string) => Number(SET_DECIMAL_PLACES(value, places, Sys0009))
  const payPrice = rounded(FLOAT_CALC.multiply(line.retailPrice ?? 0, Number(line.discount ?? 1)), Sys0004)
  const payamount = rounded(FLOAT_CALC.multiply(payPrice, qty), Sys0006)
  return {
    ...line,
    [qtyKeyOf(kind)]: qty,
    discount: line.discount ?? 1,
    payPrice,
    payamount,
    ...(kind.amountToo && { [kind.amountToo]: payamount }),
  }
}

/** The sums of a bill. Goods that come in may be counted under a name of their own. */
interface Sums {
  qty?: number
  inQty?: number
  payamount?: number
}

interface LineQuestion {
  id: number
  skipCount?: number
  maxResultCount?: number
  productOrSku?: string
  /** A barcode, in place of `productOrSku`: three of the services want it so. */
  skuOrBarcode?: string
}

/** Fifty lines, or those of one code. */
export const askLines = async ({ service, calls, linesBy }: OtherKind, { skuOrBarcode, ...question }: LineQuestion) =>
  linesFrom<Sums>(
    await call[linesBy.method]('inventoryPort', `${service}/${calls.lines}`, {
      productOrSku: '',
      skipCount: 0,
      maxResultCount: 50,
      ...question,
      ...(skuOrBarcode && linesBy.code(skuOrBarcode)),
    }),
    question,
  )

async function fetchLines(kind: OtherKind, id: number, skipCount: number, maxResultCount = 50): Promise<LinePage> {
  const { totals, ...page } = await askLines(kind, { id, skipCount, maxResultCount })
  return {
    ...page,
    totalQty: Number(totals.qty ?? totals.inQty ?? 0),
    totalAmount: Number(totals.payamount ?? 0),
  }
}

/** Every line and the totals, for the paper. Its template may name any field. */
export async function linesToPrint(
  kind: OtherKind,
  { id, totalQty: qty, totalAmount: payamount }: { id: number; totalQty: number; totalAmount: number },
) {
  const { print } = kind.calls
  if (!print) {
    const { items: lines, totals } = await askLines(kind, { id, maxResultCount: 999_999 })
    return { lines: lines.map((line) => ({ ...line })), totals }
  }
  const lines = rowsFrom<Record<string, unknown>>(await call.get('inventoryPort', `${kind.service}/${print}`, { id }))
  return { lines, totals: { qty, payamount } }
}

/** The bills of the same warehouse. */
async function fetchRecent(
  { service, calls, pageKey, place, listedStock }: OtherKind,
  header: OtherHeader,
  since: Date,
): Promise<RecentBill[]> {
  interface Row extends Omit<RecentBill, 'text'> {
    qty: number
    [field: string]: unknown
  }
  const rows = rowsFrom<Row>(
    await call.post('inventoryPort', `${service}/${calls.list}`, {
      RouteName: pageKey,
      [listedStock ?? place.stock]: [header[place.stock]],
      CreateeDateStart: since,
      BillTimeStart: recentDays(since, header.billDate)[0],
      SkipCount: 0,
      MaxResultCount: 50,
    }),
  )
  return rows.map((row) => ({ ...row, text: `${row[place.stockName]} × ${row.qty}` }))
}

const numbers = [
  'status',
  'deptId',
  'sourceObjectId',
  'sourceObjectTypeid',
  'transportModeId',
  'logisticsId',
  'sBillTypeid',
]

/** Batch dates are left out where there are none. */
const sentLine = ({ productionDate, expirationDate, ...line }: BillLine) => ({
  ...line,
  ...(productionDate && { productionDate }),
  ...(expirationDate && { expirationDate }),
})

function save(
  { service, lists, newCode = (entry) => entry }: OtherKind,
  header: OtherHeader,
  { add = [], upd = [], del = [], uniqueAdd = [], uniqueDel = [] }: LineChanges,
) {
  // The service expects numbers here: 0 if nothing is chosen.
  const asNumbers = Object.fromEntries(
    numbers.filter((field) => field in header).map((field) => [field, Number((header as never)[field] || 0)]),
  )
  return (header.id ? call.put : call.post)<{ id: number }>(
    'inventoryPort',
    `${service}/${header.id ? 'Update' : 'Create'}`,
    {
      ...header,
      ...asNumbers,
      [lists.add]: add.map(sentLine),
      [lists.upd]: upd.map(sentLine),
      [lists.del]: del.map((line) => line.id),
      ...(lists.addCodes && { [lists.addCodes]: uniqueAdd.map(newCode), [lists.delCodes!]: uniqueDel }),
      debounce: true,
    },
  )
}

export function otherBill(kind: OtherKind): BillKind<OtherHeader> {
  const { pageKey, place, side, service, calls } = kind
  const qtyKey = qtyKeyOf(kind)
  return {
    pageKey,
    qtyKey,
    hasCodes: kind.isReceipt,
    prices: { seenBy: 'notRefused' },
    amountKey: 'payamount',
    codesKey: side === 'out' ? 'otheOutUniques' : 'otherInUniques',
    parameters: {
      own: {},
      bill: { Sys0001: '', Sys0002: '', Sys0003: '', Sys0004: '', Sys0006: '', Sys0009: '', Sys0084: '1' },
      ouOf: (header) => header[place.ou]!,
    },
    newHeader: () => newHeader(kind),
    statusOf: (header) => header.status,
    creatorOf: (header) => header.createrId,
    fetchHeader: (id) => call.get('inventoryPort', `${service}/${calls.header}`, { id }),
    fetchLines: (id, skip, take) => fetchLines(kind, id, skip, take),
    recent: (header, since) => fetchRecent(kind, header, since),

    check(header, lines, t) {
      if (!header[place.ou]) return { field: 'ou', text: t('PleaseBusinessOu', '请选择业务组织!') }
      if (!header[place.stock])
        return { field: 'stock', text: t(...(kind.noStock ?? ['PleaseSelectWarehouseName', '请选择仓库名称!'])) }
      if (lines.some((line) => line.rowStatus !== 'del' && line[qtyKey] === ''))
        return t('quantityCannotBeEmptyor0', '明细数量不能为空!')
    },
    save: (header, changes) => save(kind, header, changes),
  }
}
