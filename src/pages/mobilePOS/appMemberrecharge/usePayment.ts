/*
 * Takes a top-up from the received payment to its booked record, or gives the money back. The
 * state lives in the shared `topUp`, which is also stored, so an open top-up can be taken up again
 * later. `paymentSuccess` books it; a refusal returns the money, while a missing answer leads to a
 * search of the card's records, which `look` and `giveUp` can repeat. The page can't be left until
 * the top-up is finished or its money returned.
 */
import { ref } from 'vue'
import { showError, useTexts } from '@/api'
import { dialogs, toast, usePage, withLoading } from '@/platform'
import { giveBack, isTaken, useTillTexts, type Payment } from '@/pos'
import { findRecords, printRecord, type RechargeRecord } from './records'
import { endTopUp, findTopUp, mustBeFinished, purse, rechargeFn, topUp } from './topUp'

/** From the money to the booked top-up: nothing is booked twice, and no money is left behind. */
export function usePayment() {
  const { stack, onLeave } = usePage()
  const t = useTexts('appMemberrecharge')
  const till = useTillTexts()
  const busy = ref(false)

  // A second call while one runs is dropped, not queued, so work started in here must not go
  // through `alone` again.
  async function alone(work: () => Promise<unknown>) {
    if (busy.value) return
    busy.value = true
    try {
      await work()
    } catch (error) {
      showError(error)
    } finally {
      busy.value = false
    }
  }

  async function finish(billNo: string, found?: RechargeRecord) {
    // Comes before the redirect: with the request and payments gone, `onLeave` lets the page go.
    endTopUp()
    toast(t('TopUpSuccess', '充值成功'))
    const print = async () => {
      const record = found ?? (await findRecords({ BillNo: billNo }, { quiet: true })).items[0]
      if (record) await printRecord(record)
    }
    // The money is booked: paper that fails can be printed again from the records.
    void print().catch((error: unknown) => toast(t('receiptFailed', '充值成功，小票没有打印：{0}', (error as Error).message)))
    busy.value = false
    await stack.redirect('/pages/mobilePOS/appMemberrecharge/list')
  }

  /** A wallet gets its money back by itself, cash over the counter. */
  async function returnMoney() {
    for (const payment of topUp.payments) {
      if (isTaken(payment)) await giveBack(payment, till, purse)
      else await dialogs.alert(t('returnCash', '请把 {0} 元（{1}）退给顾客。', payment.amount, payment.paymentName))
    }
    // Reached only when the whole loop went through. If `giveBack` throws, the payments stay
    // listed and the page stays closed to leaving.
    topUp.payments = []
    purse.keep()
  }

  const look = () =>
    alone(async () => {
      const found = await withLoading(t('lookingForTopUp', '正在核对充值记录'), findTopUp)
      if (found) await finish(found.billNo, found)
    })

  const paymentSuccess = (payment?: Payment) =>
    alone(async () => {
      if (!payment) return
      try {
        // A bill number means booked. An error means refused, and the money goes back. Nothing at
        // all means no answer, so the records are searched below before anything else is decided.
        const booked = await withLoading(t('toppingUp', '正在充值'), () => rechargeFn(payment))
        if (booked) return await finish(booked.billNo)
      } catch (error) {
        await dialogs.alert({ title: t('topUpRefused', '充值没有成功'), content: (error as Error).message })
        return returnMoney()
      }
      const found = await withLoading(t('lookingForTopUp', '正在核对充值记录'), findTopUp)
      if (found) await finish(found.billNo, found)
    })

  async function sendAgain() {
    // Stays outside `alone`, because `paymentSuccess` enters it itself. The payment is the one
    // already taken, so only the booking is repeated.
    if (await dialogs.destroy(t('topUpAgainSure', '充值记录里没有这一笔。重新提交？不会再次收款。'), t('topUpAgain', '重新提交'))) await paymentSuccess(topUp.payments[0])
  }
  async function giveUp() {
    if (!(await dialogs.destroy(t('giveUpTopUpSure', '放弃这次充值，把钱退给顾客？'), t('giveUpTopUp', '放弃并退款')))) return
    await alone(async () => {
      // It may have been booked since.
      const found = await withLoading(t('lookingForTopUp', '正在核对充值记录'), findTopUp)
      if (found) return finish(found.billNo, found)
      // The payments are read from `topUp`, so the money goes back before `endTopUp` clears them;
      // and only after that does `onLeave` allow the way back.
      await returnMoney()
      endTopUp()
      await stack.back()
    })
  }

  onLeave(async () => {
    if (busy.value && topUp.request) return false
    if (!mustBeFinished()) return true
    await dialogs.alert(t('finishTopUp', '这次充值还没有结束：请完成充值，或先把钱退给顾客。'))
    return false
  })
  return { busy, look, paymentSuccess, sendAgain, giveUp }
}
