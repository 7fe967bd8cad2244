import { shallowRef } from 'vue'
import type { List } from '@/lists'
import { dialogs, toast } from '@/platform'
import { maySell, useOpenTill } from '@/pos/counter'
import { methods } from '@/pos/payment'
import { noteTaking } from '@/pos/sale'
import {
  forgetReversal,
  lookForReversals,
  moneyOf,
  reversalOf,
  reversed,
  serviceCalls,
  type RechargeRecord,
  type Reversed,
} from '@/tillServices'

const right = 'PosVipRechargeRefund'

/** Whether a top-up can be taken back: only while nothing has followed it. */
export const mayReverse = ({ billTypeId, refBillNo }: Pick<RechargeRecord, 'billTypeId' | 'refBillNo'>) =>
  maySell(right) && billTypeId === 2 && !refBillNo

/** Takes back a top-up of the list. */
export function useReversal<Q extends object>(list: List<Q, RechargeRecord>) {
  const { t } = list

  /** A wallet's payment that has to go back by its number. */
  const lostPayment = shallowRef<{ number: string; day: string; method?: number }>()
  /** Answers whether somebody sees to it now. */
  async function tellWhatGoesBack({ record, by }: Reversed) {
    const paid = [
      by && t('reversedBy', '操作人：{0}。请先确认钱还没有退给顾客。', by),
      t('reversed', '已红冲。请把钱退给顾客：{0}', moneyOf(record)),
    ]
      .filter(Boolean)
      .join('\n')
    const { rechargeTime: day } = record
    const number = String(record.transNo || '')
    if (!number) return dialogs.alert(paid).then(() => true)
    const content = `${paid}\n${t('reversedPayment', '请在“异常退款”中输入商户订单号 {0}', number)}`
    if (!maySell('abnormalRefund')) return dialogs.alert(content).then(() => true)
    const confirmText = t('abnormalRefund', '异常退款')
    if (!(await dialogs.confirm({ content, confirmText, cancelText: t('later', '稍后') }))) return false
    lostPayment.value = { number, day, method: methods().find(({ id }) => Number(record[id]))?.id }
    return true
  }
  /** Until somebody sees to it, the till names the customer, also after a restart. */
  async function tell(done: Reversed) {
    const { billNo } = done.record
    void reversalOf(billNo).noteDown(billNo)
    if (await tellWhatGoesBack(done)) forgetReversal(billNo)
    else await lookForReversals()
  }

  async function gontoHongchong(record: RechargeRecord) {
    if (!mayReverse(record)) return toast(t('noReversal', '没有权限，或这笔充值不能红冲'))
    const { billNo, memberName } = record
    const question = t(
      'reverseSure',
      '红冲 {0} 的充值 {1} 元？赠送的金额也会收回。',
      memberName,
      Number(record.rechargeAmount),
    )
    if (!(await dialogs.destroy(question, t('hongChong', '红冲')))) return
    const reversal = reversalOf(billNo, t)
    const earlier = await reversal.settle()
    const done =
      earlier === 'missing'
        ? await reversal.send(
            () => billNo,
            () => serviceCalls.reverseTopUp(billNo).then(() => ({ record })),
          )
        : earlier
    noteTaking()
    if (typeof done === 'object') await tell(done.result)
    await list.rows.refresh()
  }

  // An earlier top-up may have been taken back without an answer. The till names it until the customer has the money.
  useOpenTill(async () => {
    await lookForReversals()
    for (const done of reversed.value) await tellWhatGoesBack(done)
  })

  return { gontoHongchong, lostPayment }
}
