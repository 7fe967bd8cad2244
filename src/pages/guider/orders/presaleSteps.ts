import type { Translate } from '@/api'
import type { MallOrder } from './assumed'

/** The steps of a presale: the deposit that was paid, and the state of the rest. */
export function presaleSteps(
  { deposit_paid, balance_payment_unpaid, can_affordable, balance_state }: MallOrder,
  t: Translate,
) {
  const textsByState: Record<string, string> = { 1: t('haveNotStarted', '未开始'), 2: t('ToBePaid', '待支付') }
  return [
    {
      title: t('Deposit1', '定金'),
      content: t('HaveToPay', '已支付'),
      content2: deposit_paid,
      yhmsg: '',
      active: true,
    },
    {
      title: t('FinalPayment', '尾款'),
      content: textsByState[balance_state ?? ''] ?? '',
      content2: balance_payment_unpaid,
      yhmsg: can_affordable,
      active: Number(balance_state) !== 1,
    },
  ]
}
