import { call } from '@/api'
import type { LinePage } from './kind'
import type { BillLine, LineChanges } from './line'
import type { Status } from './status'
import type { TwoSided } from './useSides'

/** A transfer is one record with two sides: the bill that sends, and the receipt of what arrives. */
export interface TransferHeader extends TwoSided {
  outBillStatus: Status
  inBillStatus?: Status
  /** The name of the receiving organisation. */
  inOuIdName: string
  createrId?: number
  createdTime?: string
  ouId?: number
  /** The bill that it was made from. 11 is an allocation request. */
  sBillNo: string
  sBillTypeid?: number
  /** "inv_defectreq": made from a defect registration. */
  extSbillTypeid?: string
  /** The sending side is fixed. */
  isChangeOutStock?: boolean
  brandId?: number
  moveTypeId: number | ''
  remark: string
}

interface LinesAnswer {
  pagedResultDtoList: { items: BillLine[]; totalCount: number }
  totalDto?: { outQty?: number; inQty?: number }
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

export const transferRecord = {
  header: (id: number) => call.get<TransferHeader>('inventoryPort', 'InvMoveInoutManagement/GetResult', { id }),

  /** Fifty lines, or those of one code. */
  async lines(question: LineQuestion): Promise<LinePage> {
    const { pagedResultDtoList: page, totalDto } = await call.get<LinesAnswer>('inventoryPort', 'InvMoveInoutManagement/GetDtlResult', {
      productOrSku: '', skipCount: 0, maxResultCount: 50, ...question,
    })
    return { ...page, totalQty: Number((question.isMoveIn ? totalDto?.inQty : totalDto?.outQty) ?? 0) }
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
