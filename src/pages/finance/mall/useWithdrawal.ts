import { ServerError, type Translate } from '@/api'
import { mayStillArrive, useAttempt, type Found } from '@/changes'
import { dialogs } from '@/platform'
import { mall, withdrawals, type Place, type WithdrawalAnswer } from './mall'

interface Asked {
  amount: number
  /** The payouts that were already in the log. */
  known: number[]
}

/**
 * Pays out a partner's balance. A payout that isn't in the log may still be on its way, so the partner has to check the log
 * before the next request.
 */
export function useWithdrawal(place: Place, withdrawer: () => string, t: Translate) {
  const log = async () => (await withdrawals(place, withdrawer(), { skip: 0, take: 50 })).items ?? []

  async function find({ amount, known }: Asked): Promise<Found<WithdrawalAnswer>> {
    const found = (await log()).find((row) => Number(row.amount) === amount && !known.includes(row.id))
    if (!found) return 'open'
    const { withdrawalStatus, withdrawalStatusName } = found
    const message = withdrawalStatusName || t('withdrawalUnknownLog', '没有收到结果，请两分钟后核对提现记录')
    // In the log 1 may mean "under way": its name alone is certain.
    return { result: withdrawalStatus === 1 ? { message } : { withdrawalStatus, message } }
  }

  const withdrawal = useAttempt<Asked, WithdrawalAnswer>({
    name: `mallWithdrawal:${place.shopId}`,
    find,
    outlivesSignIn: true,
    t,
    texts: {
      doing: ['withdrawing', '提现申请提交中'],
      open: ['withdrawalUnknownLog', '没有收到结果，请两分钟后核对提现记录'],
    },
  })

  /** Tells the user how the payout ended, by the status that the service returned. */
  function tell({ withdrawalStatus, message }: WithdrawalAnswer) {
    const failure = t('withdrawFailed', '提现失败')
    if (withdrawalStatus === 0) return dialogs.alert(t('withdrawDone', '提现成功'))
    if (withdrawalStatus === 2) return dialogs.alert(t('withdrawAsked', '申请提现成功'))
    return dialogs.alert(withdrawalStatus === 1 && message ? { title: failure, content: message } : message || failure)
  }

  return {
    unfinishedWithdrawal: withdrawal.open,

    /** Whether there was an answer; if not, the partner has been informed. */
    async withdraw(amount: number, card: number) {
      const makeNote = async () => ({ amount, known: (await log()).map(({ id }) => id) })
      const outcome = await withdrawal.run(makeNote, async () => {
        const answer = await mall.withdraw(place, amount, card)
        // An answer without a known status is neither a yes nor a no.
        if (![0, 1, 2].includes(answer?.withdrawalStatus ?? -1)) throw new ServerError('', answer, 'unknown')
        return answer!
      })
      if (outcome) await tell(outcome.result)
      return !!outcome
    },

    /** Called when the partner has checked the log. Until then the payout counts as unfinished. */
    async check() {
      if (!mayStillArrive(withdrawal.open.value!.at)) return withdrawal.forget()
      const found = await withdrawal.settle()
      if (typeof found === 'object') await tell(found.result)
    },
  }
}
