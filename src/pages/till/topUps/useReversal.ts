import { shallowRef } from 'vue'
import { moneyText } from '@/common'
import type { List } from '@/lists'
import { dialogs, toast } from '@/platform'
import { maySell, useOpenTill } from '@/pos/counter'
import { methods } from '@/pos/payment'
import { noteTaking } from '@/pos/sale'
import {
  forgetReversal,
  lookForReversals,
  moneyOf,
  oweMoney,
  paymentNumber,
  reversalOf,
  reversed,
  serviceCalls,
  type RechargeRecord,
  type Reversed,
} from '@/tillServices'

const right = 'PosVipRechargeRefund'

/** Whether a top-up can be reversed: only while nothing has followed it. */
export const mayReverse = ({ billTypeId, refBillNo }: Pick<RechargeRecord, 'billTypeId' | 'refBillNo'>) =>
  maySell(right) && billTypeId === 2 && !refBillNo

/** Reverses a top-up in the list. */
export function useReversal<Q extends object>(list: List<Q, RechargeRecord>) {
  const { t } = list

  /** A wallet payment that must be refunded by its number. */
  const lostPayment = shallowRef<{ number: string; day: string; method?: number }>()
  /** Tells who gets how much, and keeps telling until the customer has the money. */
  async function tellWhatGoesBack({ record, by }: Reversed) {
    const reversedText = [
      by && t('reversedBy', '操作人：{0}。请先确认钱还没有退给顾客。', by),
      t('reversed', '已红冲。请原路把钱退给顾客：{0}', moneyOf(record)),
    ]
      .filter(Boolean)
      .join('\n')
    const { billNo, rechargeTime: day } = record
    const number = paymentNumber(record)
    const walletText = number && t('reversedPayment', '请在“异常退款”中输入商户订单号 {0}', number)
    const mayRefund = !!number && maySell('abnormalRefund')
    const goesOn = await dialogs.confirm({
      title: t('topUpOf', '{0} 的充值', record.memberName),
      content: [reversedText, walletText].filter(Boolean).join('\n'),
      confirmText: mayRefund ? t('abnormalRefund', '异常退款') : t('customerHasMoney', '已退给顾客'),
      cancelText: t('later', '稍后'),
    })
    if (!goesOn) return
    if (mayRefund) lostPayment.value = { number, day, method: methods().find(({ id }) => Number(record[id]))?.id }
    else forgetReversal(billNo)
  }

  async function gontoHongchong(record: RechargeRecord) {
    if (!mayReverse(record)) return toast(t('noReversal', '没有权限，或这笔充值不能红冲'))
    const { billNo, memberName } = record
    const question = t(
      'reverseSure',
      '红冲 {0} 的充值 {1}？赠送的金额也会收回。',
      memberName,
      moneyText(Number(record.rechargeAmount)),
    )
    if (!(await dialogs.destroy(question, t('hongChong', '红冲')))) return
    const reversal = reversalOf(billNo, t)
    const earlierOutcome = await reversal.settle()
    const outcome =
      earlierOutcome === 'missing'
        ? await reversal.send(
            () => billNo,
            () => serviceCalls.reverseTopUp(billNo).then(() => ({ record })),
          )
        : earlierOutcome
    noteTaking()
    if (typeof outcome === 'object') {
      oweMoney(outcome.result)
      await tellWhatGoesBack(outcome.result)
    }
    await list.rows.refresh()
  }

  // The answer to an earlier reversal may have been lost. The till names the top-up until the customer has the money.
  useOpenTill(async () => {
    await lookForReversals()
    for (const done of reversed.value) await tellWhatGoesBack(done)
  })

  return { gontoHongchong, lostPayment }
}
