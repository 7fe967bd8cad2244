import { call, showError, rowsFrom } from '@/api'
import { scanPatience } from '@/scan'
import type { LinePage } from './kind'
import type { BillLine, LineChanges } from '../lines/line'
import { linesFrom } from '../lines/linesFrom'
import type { Status } from '../review/status'
import { receivingInfo } from '../header/receivingInfo'
import type { TwoSided } from '../header/useSides'

/**
 * The fields that users fill in a transfer's header, with their first values. To add a field, write it here and add a
 * row that shows it.
 */
export const transferFields = {
  ...receivingInfo(),
  outChecker: '',
  inChecker: '',
  outPicker: '',
  outInspector: '',
  inInspector: '',
  manualCode: '',
  expressRemark: '',
  freight: '' as number | string,
  moveModeId: '' as number | '',
  moveModeName: '',
}

/** A transfer is one record with two sides: the bill that sends, and the receipt of what arrives. */
export interface TransferHeader extends TwoSided, Partial<typeof transferFields> {
  outBillStatus: Status
  inBillStatus?: Status
  /** The name of the receiving organisation. */
  inOuIdName: string
  ouId?: number
  /** The bill that it was made from. 11 is an allocation request. */
  sBillNo: string
  sBillTypeid?: number
  /** "inv_defectreq": made from a defect registration. */
  extSbillTypeid?: string
  /** The sending side is fixed. */
  isChangeOutStock?: boolean
  brandId?: number
  /** The day on which the goods go out. */
  outdate?: string | Date
  moveTypeId: number | ''
  indate?: string | Date
  remark: string
}

interface Sums {
  outQty?: number
  inQty?: number
  [total: string]: unknown
}

interface LineQuestion {
  id: number
  skipCount?: number
  maxResultCount?: number
  /** A barcode or a product. */
  productOrSku?: string
  type?: 3
  isMoveIn?: true
}

const askLines = async (question: LineQuestion) =>
  linesFrom<Sums>(
    await call.get('inventoryPort', 'InvMoveInoutManagement/GetDtlResult', {
      productOrSku: '',
      skipCount: 0,
      maxResultCount: 50,
      ...question,
    }),
    question,
  )

export const transferRecord = {
  header: (id: number) => call.get<TransferHeader>('inventoryPort', 'InvMoveInoutManagement/GetResult', { id }),

  /** Fifty lines, or those of one code. */
  async lines(question: LineQuestion): Promise<LinePage> {
    const { totals: sums, ...page } = await askLines(question)
    const totals = { outQty: Number(sums.outQty ?? 0), inQty: Number(sums.inQty ?? 0) }
    return { ...page, totalQty: question.isMoveIn ? totals.inQty : totals.outQty, totals }
  },

  /** Every line and every total, for printing. The print template may name any field. */
  async allLines(id: number) {
    const { items, totals } = await askLines({ id, maxResultCount: 999_999 })
    return { lines: items.map((line) => ({ ...line })), totals }
  },

  /** The pieces of a scanned SKU that one side has saved; nothing if there are none or the service can't tell. */
  async savedQty(id: number, { skuId, barcode }: Pick<BillLine, 'skuId' | 'barcode'>, side: { isMoveIn?: true } = {}) {
    if (!id) return undefined
    try {
      const { items } = await transferRecord.lines({ id, type: 3, ...side, productOrSku: barcode, maxResultCount: 99 })
      return items.find((line) => line.skuId === skuId)?.[side.isMoveIn ? 'inQty' : 'outQty'] as number | undefined
    } catch (error) {
      showError(error)
    }
  },

  /** The codes of a SKU's pieces that were sent, or with `isMoveIn` received. */
  async codes(id: number, productOrSku: string, isMoveIn = false, timeout = scanPatience) {
    const codes = rowsFrom<{ productUniqueCode: string }>(
      await call.post(
        'inventoryPort',
        'InvMoveInoutManagement/UniqueDtl',
        { id, type: 3, isMoveIn, productOrSku, skipCount: 0, maxResultCount: 9999 },
        { quiet: true, timeout },
      ),
    )
    return new Set(codes.map((code) => code.productUniqueCode))
  },

  /** The header with the changes, under the names that both sides use. */
  body: (header: TransferHeader, { add = [], upd = [], del = [], uniqueAdd = [], uniqueDel = [] }: LineChanges) => ({
    ...header,
    inoutDtlCreatList: add,
    inoutDtlUpdateList: upd,
    inoutDtlDeleteDtoList: del.map((line) => line.id),
    inoutUniqueCreatList: uniqueAdd,
    inoutUniqueDeleteDtoList: uniqueDel,
    debounce: true,
  }),
}
