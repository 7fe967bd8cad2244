import { call } from '@/api'
import type { Payment } from '@/pos/sale'
import { createService } from '@/tillServices'
import type { RechargeRequest, TopUp } from './keys'
import { findRecords, type RechargeRecord } from '@/tillServices'

export const topUp = createService<TopUp>({
  name: 'topUp',
  due: ({ request }) => request.rechargeAmount,
  refundOf: '会员充值',
  refundReason: (t) => t('topUpFailed', '充值失败'),
})

const billsOf = async (cardCode: string, options?: { quiet?: boolean }) =>
  (await findRecords({ CardCode: cardCode }, options)).items.map(({ billNo }) => billNo)

/** Begins a top-up that waits for its money. The card's present records show later whether it was booked. */
export async function beginTopUp(
  request: RechargeRequest,
  { cardCode, memberName }: Pick<TopUp, 'cardCode' | 'memberName'>,
) {
  topUp.begin({ request, cardCode, memberName, known: await billsOf(cardCode) })
}

export interface Booked {
  billNo: string
  /** The record of the top-up, where it was looked for and found. */
  record?: RechargeRecord
}

/** The payment for a top-up, as the member system takes it. */
const asRechargeType = ({ payTypeid, paymentId, out_trade_no = '' }: Payment, payAmount: number) => ({
  payTypeId: payTypeid,
  paymentId,
  payAmount,
  outTradeNo: out_trade_no,
})

/** Books the top-up that `payment` has paid. */
export async function rechargeFn({ request, cardCode }: TopUp, payment?: Payment): Promise<Booked> {
  // Notes the bills that exist already: a top-up from another till would pass for this one.
  await billsOf(cardCode, { quiet: true }).then(
    (known) => topUp.note({ known }),
    () => {},
  )
  const { billCode } = await call.post<{ billCode: string }>(
    'crmPort',
    'MemberRechargeManagement/Recharge',
    { ...request, rechargeTypes: [asRechargeType(payment!, request.rechargeAmount)] },
    { quiet: true },
  )
  return { billNo: billCode }
}

/**
 * Looks among the card's records for a top-up without an answer. The user's name isn't compared: a service may store
 * another one.
 */
export async function findTopUp({ request, cardCode, known }: TopUp): Promise<Booked | undefined> {
  const { rechargeAmount } = request
  const { items } = await findRecords({ CardCode: cardCode })
  const record = items.find(
    (one) => one.billTypeId === 2 && Number(one.rechargeAmount) === rechargeAmount && !known.includes(one.billNo),
  )
  return record && { billNo: record.billNo, record }
}
