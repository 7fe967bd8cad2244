import { call, rowsFrom, type PageAnswer } from '@/api'
import { filled, GetUTCDateStr } from '@/common'
import { depositTotals } from '@/members'
import { till } from '@/pos/sale'
import { isCash, summedUp, withAmount, type Collection, type Header } from './paymentOrder'

const service = 'SdOndutyShiftPaymentService'

/** Whether the shift has another order already. */
export const hasOtherOrder = ({ id, ouId, shopId, saleDate, cashierId, counterId, classCode, classId }: Header) =>
  call.post<boolean>('retailPort', `${service}/CheckBillIsExist`, {
    ouId: [Number(ouId)],
    shopId: [Number(shopId)],
    billCodeTime: saleDate,
    id,
    cashierId: [Number(cashierId)],
    counterId: [counterId],
    classCode: [classCode],
    classIds: [classId],
  })

/** The money that members paid into their accounts and for cards. */
async function fromMembers({
  shopId,
  shopCode,
  saleDate,
  classId,
  cashierId,
  counterId,
}: Header): Promise<Partial<Collection>[]> {
  const currentTill = till()
  const query = {
    // A stored order may name its shop by the id alone.
    shopCode: shopCode || (Number(shopId) === Number(currentTill.shopId) ? currentTill.shopCode : ''),
    beginDate: GetUTCDateStr(saleDate, 'start'),
    endDate: GetUTCDateStr(saleDate, 'end'),
    posShiftId: classId,
    cashierid: cashierId,
    counterid: counterId,
  }
  const rows = (await depositTotals(query)) as (Awaited<ReturnType<typeof depositTotals>>[number] & {
    type?: number
    name?: string
  })[]
  return rows.map(({ type, name, payType, payTypeName, paywayId, paywayName, currencyId, currencyName, amount }) => ({
    type: type || 100,
    name: name || (type === 101 ? '礼品卡' : '储值卡'),
    paymentId: paywayId,
    paymentName: paywayName,
    paymentType: payType,
    paymentTypeName: payTypeName,
    currencyId,
    currencyName,
    posAmount: Number(amount),
  }))
}

/** What a shift has taken by one way to pay. The fields may be named as in a handover, the only documented names. */
type Taking = Partial<Collection> & {
  payTypeID?: number
  payTypeName?: string
  currencyID?: number
  currencyIName?: string
}

/** Cash is counted, and so begins at 0; all else is taken as the till has it. */
function newCollection(taking: Taking): Collection {
  const {
    payTypeID: paymentType,
    payTypeName: paymentTypeName,
    currencyID: currencyId,
    currencyIName: currencyName,
    ...row
  } = filled(taking)
  const collection = {
    ...{ id: 0, diffReason: '', type: 1, name: 'POS销售' },
    ...{ paymentType, paymentTypeName, currencyId, currencyName },
    ...row,
    posAmount: Number(row.posAmount ?? row.amount) || 0,
  } as Collection
  return withAmount(collection, isCash(collection) ? 0 : collection.posAmount)
}

/** The takings of the shift, and its totals. */
export async function collect(header: Header) {
  const { ouId, shopId, saleDate, cashierId, counterId, classCode, classId } = header
  const query = {
    ouId: [ouId],
    shopId: [shopId],
    billCodeTime: GetUTCDateStr(saleDate, 'start'),
    cashierId: [cashierId],
    counterId: [counterId],
    classCode: [classCode],
    classIds: [classId],
  }
  const [members, sales, totals] = await Promise.all([
    fromMembers(header),
    call.post<PageAnswer<Taking>>('retailPort', 'SdPosDownPayment/GetPosOrderDtl', query),
    call.post<Pick<Header, 'saleQty' | 'retailAmount' | 'totalAmount' | 'actualPayamount'> | null>(
      'retailPort',
      'SdPosDownPayment/GetPosOrderDtlSaleSum',
      { ...query, id: 0 },
    ),
  ])
  return { rows: summedUp([...rowsFrom<Taking>(sales), ...members].map(newCollection)), totals: totals ?? {} }
}
