import { shallowRef } from 'vue'
import { call, safeUrl, ServerError, type Translate } from '@/api'
import { refreshSet, useAttempt, type Found } from '@/changes'
import { assumed } from '@/finance'
import { serverTime } from '@/common'
import { dialogs, pageAddress, usePage } from '@/platform'
import type { Offer, Recharge, TopupShop } from './deposit'

/** Identifies an order of this shop, by the orders that existed before it, and by the order itself once it is known. */
interface Order extends Pick<Offer, 'activityId' | 'rechargeAmount'> {
  known: number[]
  order?: Recharge
}

/** For how long (ms) the app looks for an order without an answer. */
const searchSpan = 86_400_000

/**
 * A shop's top-up, from the order to the payment. Only the status 1 means that it is paid. With any other status the money
 * may still be on its way, and nothing more can be ordered unless the user gives up the order.
 */
export function useTopup(shop: TopupShop | undefined, t: Translate) {
  const { stack } = usePage()

  async function recharges() {
    const { ouId, shopId } = shop!
    const now = serverTime().getTime()
    const [startTime, endTime] = [new Date(now - searchSpan), new Date(now + searchSpan)]
    const asked = { ouId: [ouId], shopId: [shopId], startTime, endTime, SkipCount: 0, MaxResultCount: 50 }
    return (await call.post<{ items: Recharge[] | null }>('settlementPort', assumed.recharges, asked)).items ?? []
  }

  async function find(note: Order): Promise<Found<Recharge>> {
    const { known: knownIds, activityId } = note
    const order = note.order
      ? await call.post<Recharge | null>('settlementPort', assumed.recharge, { id: note.order.id })
      : (await recharges()).find((one) => one.activityId === activityId && !knownIds.includes(one.id))
    if (!order) return 'missing'
    if (order.payStatus === 1) return { result: order }
    await topup.noteDown({ ...note, order })
    return 'open'
  }

  const topup = useAttempt<Order, Recharge>({
    name: `topup:${shop?.shopId}`,
    find,
    // The bank may be slow, and the shop's next user would otherwise pay a second time.
    outlivesSignIn: true,
    t,
    texts: {
      doing: ['checkingPayment', '正在核对支付结果'],
      open: ['notPaidYet', '还没有收到支付结果'],
      doneBefore: ['paidBefore', '上一笔充值已经到账'],
    },
  })
  /** The top-up that isn’t known to be paid, as of the last check. */
  const unfinishedTopup = shallowRef(topup.open.value?.note)
  const updateUnfinished = () => (unfinishedTopup.value = topup.open.value?.note)

  async function payOn() {
    const url = safeUrl(unfinishedTopup.value?.order?.payUrl)
    if (url) await stack.open(pageAddress('/pages/StoreTerminal/PropsAndMaterials/Base/webview', { url }))
    else await stack.open('/pages/financial/advanceBalance/rechargeRecord')
  }

  return {
    unfinishedTopup,
    payOn,

    /** Whether an earlier order has been paid meanwhile, also after a reload or from another window. */
    async checkPayment() {
      if (!shop) return
      const outcome = await topup.settle()
      updateUnfinished()
      if (typeof outcome !== 'object') return
      refreshSet()
      const { rechargeAmount } = outcome.result
      await stack.redirect(`/pages/financial/advanceBalance/topupresult?rechargeAmount=${rechargeAmount}`)
    },

    async order({ activityId, rechargeAmount }: Offer) {
      const { ouId, shopId } = shop!
      const body = { ouId, shopId, activityId, rechargeAmount }
      const makeNote = async () => ({ activityId, rechargeAmount, known: (await recharges()).map(({ id }) => id) })
      const outcome = await topup.run(makeNote, async () => {
        const order = await call.post<Recharge | null>('settlementPort', assumed.createRecharge, body)
        if (!order?.id) throw new ServerError(t('notPaidYet', '还没有收到支付结果'), order, 'unknown')
        return order
      })
      if (outcome) await topup.noteDown({ activityId, rechargeAmount, known: [], order: outcome.result })
      updateUnfinished()
      if (outcome) await payOn()
    },

    async giveUp() {
      const isMeant = await dialogs.destroy(
        t('sureGiveUpTopup', '如果已经支付，这笔充值仍会到账。确定放弃并重新充值吗？'),
        t('giveUp', '放弃'),
      )
      if (!isMeant) return
      topup.forget()
      updateUnfinished()
    },
  }
}
