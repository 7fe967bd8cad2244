import { shallowRef } from 'vue'
import { useAttempt, type Found } from '@/changes'
import type { List } from '@/lists'
import { dialogs, toast } from '@/platform'
import { maySell } from '@/pos/counter'
import { methods } from '@/pos/payment'
import { serviceCalls } from '@/tillServices'
import { findRecords, type RechargeRecord } from './records'

const right = 'PosVipRechargeRefund'

/** Only a top-up that nothing has followed yet. */
export const mayReverse = ({ billTypeId, refBillNo }: Pick<RechargeRecord, 'billTypeId' | 'refBillNo'>) =>
  maySell(right) && billTypeId === 2 && !refBillNo

/** Takes back a top-up of the list. */
export function useReversal<Q extends object>(list: List<Q, RechargeRecord>) {
  const { t } = list
  const paidBy = (record: RechargeRecord) =>
    methods()
      .filter(({ id }) => Number(record[id]))
      .map(({ id, paymentName }) => `${paymentName} ${String(record[id])}`)
      .join('，')

  let asked = ''
  /** Without an answer the records say whether it happened, and who did it: a colleague may have been asked meanwhile. */
  const reversal = useAttempt<string>({
    name: () => `reversal:${asked}`,
    async find(billNo): Promise<Found<unknown>> {
      const { items } = await findRecords({ BillNo: billNo })
      const number = items.find((one) => one.billNo === billNo)?.refBillNo
      if (!number) return 'missing'
      const { items: reversals } = await findRecords({ BillNo: number })
      return { result: reversals.find((one) => one.billNo === number)?.createBy ?? '' }
    },
    t,
    texts: {
      doing: ['reversing', '正在红冲'],
      open: ['reversalUnknown', '没有收到红冲结果，请刷新后再看'],
    },
  })

  /** A wallet's payment that has to go back by its number. */
  const lostPayment = shallowRef<{ number: string; day: string; method?: number }>()
  async function tellWhatGoesBack(record: RechargeRecord, foundBy: unknown) {
    const paid = [
      foundBy && t('reversedBy', '操作人：{0}。请先确认钱还没有退给顾客。', String(foundBy)),
      t('reversed', '已红冲。请把钱退给顾客：{0}', paidBy(record) || Number(record.rechargeAmount)),
    ]
      .filter(Boolean)
      .join('\n')
    const { rechargeTime: day } = record
    const number = String(record.transNo || '')
    if (!number) return dialogs.alert(paid)
    const content = `${paid}\n${t('reversedPayment', '请在“异常退款”中输入商户订单号 {0}', number)}`
    if (!maySell('abnormalRefund')) return dialogs.alert(content)
    const confirmText = t('abnormalRefund', '异常退款')
    if (await dialogs.confirm({ content, confirmText, cancelText: t('later', '稍后') }))
      lostPayment.value = { number, day, method: methods().find(({ id }) => Number(record[id]))?.id }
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
    asked = billNo
    const earlier = await reversal.settle()
    const done =
      earlier === 'missing'
        ? await reversal.send(
            () => billNo,
            async () => void (await serviceCalls.reverseTopUp(billNo)),
          )
        : earlier
    if (typeof done === 'object') await tellWhatGoesBack(record, done.result)
    await list.rows.refresh()
  }

  return { gontoHongchong, lostPayment }
}
