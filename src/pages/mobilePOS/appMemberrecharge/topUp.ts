import { reactive } from 'vue'
import { call, isUnanswered } from '@/api'
import { storage } from '@/platform'
import { servicePurse, till, type Payment } from '@/pos'
import type { RechargeRequest, TopUp } from './keys'
import { findRecords, type RechargeRecord } from './records'

// A top-up is written down before money moves, and it outlives a killed app.
storage.place('large', 'topUp:')

const none = (): TopUp => ({ request: undefined, cardCode: '', memberName: '', known: [], stage: 'paying', payments: [], trades: [] })
export const topUp = reactive(none())
const key = () => `topUp:${till().counterId}` as const
const keep = () => storage.set(key(), topUp.request && topUp)
export const purse = servicePurse(topUp, () => topUp.request?.rechargeAmount ?? 0, keep)

/** Money was taken or may have been, or the account may have it already. */
export const mustBeFinished = () => topUp.stage !== 'paying' || topUp.payments.length > 0 || topUp.trades.length > 0

/** Begins one that waits for its money. What the card has now tells later whether it was booked. */
export async function beginTopUp(request: RechargeRequest, { cardCode, memberName }: Pick<TopUp, 'cardCode' | 'memberName'>) {
  const { items } = await findRecords({ CardCode: cardCode })
  Object.assign(topUp, none(), { request, cardCode, memberName, known: items.map(({ billNo }) => billNo) })
  keep()
}

export function endTopUp() {
  Object.assign(topUp, none())
  keep()
}

/** Takes up what this counter had open when the app ended. One that was on its way counts as unanswered. */
export function restoreTopUp() {
  const kept = storage.get(key())
  Object.assign(topUp, none(), kept, kept?.stage === 'sent' && { stage: 'unanswered' })
  return mustBeFinished()
}

function setStage(stage: TopUp['stage']) {
  topUp.stage = stage
  keep()
}

/** Books the top-up that `payment` has paid. Nothing comes back when nobody knows whether it was booked. */
export async function rechargeFn(payment: Payment): Promise<{ billNo: string } | undefined> {
  const request = topUp.request!
  request.rechargeTypes = [{ payTypeId: payment.payTypeid, paymentId: payment.paymentId, payAmount: request.rechargeAmount }]
  if (!topUp.payments.length) topUp.payments = [payment]
  setStage('sent')
  try {
    const { billCode } = await call.post<{ billCode: string }>('crmPort', 'MemberRechargeManagement/Recharge', request, { quiet: true })
    return { billNo: billCode }
  } catch (error) {
    setStage(isUnanswered(error) ? 'unanswered' : 'paying')
    if (isUnanswered(error)) return undefined
    throw error
  }
}

/** Looks among the card's records for a top-up without an answer. */
export async function findTopUp(): Promise<RechargeRecord | undefined> {
  const { rechargeAmount, createBy } = topUp.request!
  const { items } = await findRecords({ CardCode: topUp.cardCode })
  const found = items.find((record) => record.billTypeId === 2 && Number(record.rechargeAmount) === rechargeAmount && record.createBy === createBy && !topUp.known.includes(record.billNo))
  if (!found) setStage('missing')
  return found
}
