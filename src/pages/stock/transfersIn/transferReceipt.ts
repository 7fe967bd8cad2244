import { call } from '@/api'
import { transferRecord, type BillKind, type TransferHeader } from '@/bills/bill'
import { codesOfBill } from '@/bills/goods'
import { receiptCodesCall } from './assumed'

/** The number of this kind of bill in the back end's checks. */
export const billType = 12

/** The side of a transfer that receives. It is never made here: the sending side makes the bill. */
export interface ReceiptHeader extends TransferHeader {
  /** The user to whom the first save has assigned the receipt. */
  inCreatedBy?: string
  inCreaterId?: number
}

/** Lines may come without the codes that have arrived. */
export const codesOnBill = ({ billCode }: ReceiptHeader, skuIds: number[]) =>
  codesOfBill(
    skuIds.map((skuId) => ({ skuId })),
    billCode,
    billType,
  )

export const transferReceipt: BillKind<ReceiptHeader> = {
  pageKey: 'transferReceipt',
  qtyKey: 'inQty',
  hasCodes: true,
  codesKey: receiptCodesCall.uniqueListkey,
  codesOnBill,
  prices: { seenBy: 'granted' },
  parameters: {
    own: {},
    bill: { KC0011: '', Sys0001: '', Sys0026: '', Sys0003: '', Sys0005: '', Sys0009: '', Sys0084: '1' },
    ouOf: (header) => header.inOuId,
  },
  newHeader: () =>
    ({ id: 0, inBillStatus: '', outOuId: '', outStockId: '', inOuId: '', inStockId: '' }) as unknown as ReceiptHeader,
  statusOf: (header) => header.inBillStatus ?? '',
  creatorOf: (header) => header.inCreaterId,
  holderOf: (header) => header.inCreatedBy,
  // Once the receipt is under review there is nothing to save, and the user must be able to take it back.
  isUnclaimed: ({ inCreatedBy, inBillStatus = '' }) => !inCreatedBy && ['', 0, 3].includes(inBillStatus),
  fetchHeader: transferRecord.header,
  fetchLines: (id, skipCount, maxResultCount = 50) =>
    transferRecord.lines({ id, skipCount, maxResultCount, isMoveIn: true }),

  check(header, lines, t) {
    if (!header.outOuId) return t('PleaseBusinessOu', '请选择业务组织')
    if (!header.outStockId) return t('PleaseSelectWarehouseName', '请选择仓库名称')
    if (lines.some((line) => line.rowStatus !== 'del' && line.inQty === ''))
      return t('quantityCannotBeEmptyor0', '明细数量不能为空!')
  },

  async save(header, changes) {
    const body = {
      ...transferRecord.body(header, changes),
      moveOutUniqueList: [],
      moveInoutDtlList: [],
      moveInUniqueList: [],
    }
    await call.put('inventoryPort', 'InvMoveInManagement/Update', body)
    return { id: header.id }
  },
}
