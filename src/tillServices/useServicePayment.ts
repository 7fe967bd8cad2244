import { reasonOf, ReportedError, showError } from '@/api'
import { useAlone } from '@/components'
import { dialogs, usePage, withLoading } from '@/platform'
import { useTillTexts } from '@/pos/counter'
import { endLastSale } from '@/pos/orders'
import { noteTaking, type Payment } from '@/pos/sale'
import { giveBack, hasTradeNumber, leaveOpenPayments, unansweredPaymentText } from '@/pos/settlement'
import { payingOf, type Service } from './createService'

/** The work of one service, after its payment. */
export interface ServiceWork<Job, Answer> {
  texts: () => {
    /** Shown while it is being done, and while it is looked for. */
    doing: string
    looking: string
    /** Title of a refusal. */
    refused: string
    /** Shown when nothing tells that it was done. */
    missing: string
  }
  book: (job: Job, payment?: Payment) => Promise<Answer>
  /** Finds out whether the work was done, if no answer came. */
  find: (job: Job) => Promise<Answer | undefined>
  done: (answer: Answer, job: Job) => unknown
  /** The back end itself refuses a duplicate, so work that isn't found may be sent again at once. */
  refusesTwins?: boolean
  /** Releases what is reserved for the service, when the page is left before the work is done. */
  release?: (job: Job) => Promise<unknown>
}

/** Runs a service from its payment to its end, so that nothing is done twice and no money is forgotten. */
export function useServicePayment<Job extends object, Answer>(service: Service<Job>, work: ServiceWork<Job, Answer>) {
  const { stack, onLeave } = usePage()
  const t = useTillTexts()
  const { open: openService, purse, mustBeFinished } = service
  const { busy, alone } = useAlone()

  async function finish(answer: Answer) {
    const job = openService.job!
    noteTaking()
    leaveOpenPayments(purse)
    service.end()
    // This service was for the next customer, so the last sale is over.
    endLastSale()
    busy.value = false
    await work.done(answer, job)
  }

  /** Cash still lies on the counter, and can be taken again. */
  function forgetCash() {
    openService.payments = openService.payments.filter(hasTradeNumber)
    purse.keep()
  }

  /** Refunds a payment: to a wallet automatically, cash over the counter. Returns what the cashier must know about it. */
  async function returnMoney() {
    const messages: string[] = []
    for (const payment of openService.payments) {
      const { amount, paymentName, out_trade_no } = payment
      if (!hasTradeNumber(payment)) messages.push(t('returnCash', '请用{1}退 {0} 元。', amount, paymentName))
      else {
        try {
          await withLoading(t('refundGoes', '正在退款'), () => giveBack(purse, payment, t))
          messages.push(t('moneyIsBack', '{0} 元已退回顾客的{1}。', amount, paymentName))
        } catch (error) {
          // The payment stays in the list, with a button of its own.
          messages.push(t('refundFailedOf', '商户订单号:{0} {1};', out_trade_no, reasonOf(error)))
        }
      }
    }
    forgetCash()
    return messages
  }

  /** Looks whether the work was done. No money goes back before this is known. */
  async function findOutcome() {
    const answer = await withLoading(work.texts().looking, () => work.find(openService.job!))
    if (answer === undefined) service.setStage('missing')
    else await finish(answer)
    return answer !== undefined
  }
  const lookForOutcome = () => alone(findOutcome)

  async function submit(payment?: Payment) {
    // The service has ended, and the next page is on its way.
    if (!openService.job) return
    if (payment && !openService.payments.length) openService.payments = [payment]
    const isAgain = openService.stage === 'missing'
    let answer: Answer | undefined
    try {
      answer = await withLoading(work.texts().doing, () => service.carryOut((job) => work.book(job, payment)))
    } catch (error) {
      // After signing in again, the user goes on with what a wallet has paid.
      if (error instanceof ReportedError && error.status === 401) return forgetCash()
      // The first request may have arrived late, and be the reason why this one was refused.
      if (isAgain) {
        service.setStage('missing')
        if (await findOutcome()) return
        service.setStage('paying')
      }
      const messages = await returnMoney()
      return dialogs.alert({ title: work.texts().refused, content: [reasonOf(error), ...messages].join('\n') })
    }
    if (answer === undefined) await findOutcome()
    else await finish(answer)
  }
  const paymentSuccess = (payment?: Payment) => alone(() => submit(payment))

  /** Whether the work wasn't done, and won't be: a request without an answer may still arrive later. */
  async function isLost(refusesTwins = false) {
    if (await findOutcome()) return false
    const seconds = refusesTwins ? 0 : Math.ceil(service.mayStillCome() / 1000)
    if (seconds)
      await dialogs.alert(
        t('serviceMayStillCome', '刚才的提交可能还在处理，请 {0} 秒后再操作。不要重新收款。', seconds),
      )
    return !seconds
  }
  const sendAgain = () =>
    alone(async () => {
      if (!(await isLost(work.refusesTwins))) return
      const payment = payingOf(openService)
      // Money that is being refunded can't pay for the service: the refund comes first, and a new payment after it.
      if (openService.payments.length && !payment) return service.setStage('paying')
      const question = t('serviceAgainSure', '{0}。重新提交？不会再次收款。', work.texts().missing)
      if (await dialogs.destroy(question, t('serviceAgain', '重新提交'))) await submit(payment)
    })
  const giveUp = () =>
    alone(async () => {
      if (!(await isLost())) return
      const question = openService.payments.length
        ? t('giveUpServiceSure', '放弃这一笔，把钱退给顾客？')
        : t('giveUpFreeServiceSure', '放弃这一笔？')
      if (!(await dialogs.destroy(question, t('giveUpService', '放弃')))) return
      service.setStage('paying')
      const messages = await returnMoney()
      if (messages.length) await dialogs.alert(messages.join('\n'))
      busy.value = false
      if (!mustBeFinished()) await stack.back()
    })

  onLeave(async () => {
    if (!openService.job) return true
    if (busy.value) return false
    if (mustBeFinished()) {
      await dialogs.alert(
        openService.stage === 'paying' && openService.trades.length
          ? unansweredPaymentText(t)
          : t('finishService', '这一笔还没有结束：请先完成，或把钱退给顾客。'),
      )
      return false
    }
    if (work.release)
      await withLoading(t('LoadingText', '加载中，请稍候'), () => work.release!(openService.job!)).catch(showError)
    return true
  })
  return { busy, lookForOutcome, paymentSuccess, sendAgain, giveUp }
}
