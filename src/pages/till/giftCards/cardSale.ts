import { isRefusal } from '@/changes'
import { QueryGiftCard, type Member } from '@/members'
import type { Employee, Payment, till } from '@/pos/sale'
import { createService, serviceCalls } from '@/tillServices'
import { giftCardSales } from './cardCart'
import { cardTotal, type GiftCardLine } from './giftCard'
import { unsoldCard, type CardSeller } from './unsoldCards'

/**
 * The sale of cards, as the member system gets it. Only `openCollec` isn't sent: it is needed to look up the cards
 * after a restart.
 */
interface CardSale extends CardSeller {
  memberCenterId: number | null
  counterId: number
  cashierId: number
  posShiftId: number
  memberId: number
  memberCardCode: string
  memberName: string
  personnelId: number
  personnelName: string
  qty: number
  amount: number
  giftCards: GiftCardLine[]
}

interface People {
  till: ReturnType<typeof till>
  member: Member | null
  salesman: Employee
  memberCenterId: number | null
}

export function saleOf(
  giftCards: GiftCardLine[],
  { till: { ouId, shopId, counterId, cashierId, shiftId }, member, salesman, memberCenterId }: People,
): CardSale {
  return {
    memberCenterId,
    ouId,
    shopId,
    openCollec: giftCardSales.giftCardReceiving,
    counterId,
    cashierId,
    posShiftId: shiftId,
    memberId: member?.id ?? 0,
    memberCardCode: member?.cardCode ?? '',
    memberName: member?.memberName ?? '',
    personnelId: salesman.id,
    personnelName: salesman.employeeName,
    qty: giftCards.length,
    amount: cardTotal(giftCards),
    giftCards,
  }
}

export const cardSale = createService<CardSale>({
  name: 'cardSale',
  due: ({ amount }) => amount,
  refundOf: '礼品卡销售',
  refundReason: (t) => t('cardSaleFailed', '售卡失败'),
})

/** The payment for the cards, as the member system takes it. */
const asCardPayment = ({ payTypeid, paymentId, out_trade_no = '' }: Payment, payAmount: number) => ({
  payTypeId: payTypeid,
  paymentId,
  payAmount,
  outTradeNo: out_trade_no,
})

export async function sellCards({ openCollec: _asked, ...sale }: CardSale, payment?: Payment) {
  await serviceCalls.sellGiftCards({ ...sale, payments: payment ? [asCardPayment(payment, sale.amount)] : [] })
  return true
}

/**
 * Whether a card was sold, so that it isn't for sale any more. A refusal may mean that, or only that the service is in
 * trouble: then a card counts as sold if it has money on it.
 */
async function isSold(sale: CardSale, cardCode: string) {
  try {
    return !(await unsoldCard(sale, cardCode, 20_000))
  } catch (error) {
    if (!isRefusal(error)) throw error
    const { code, cards } = await QueryGiftCard(sale.memberCardCode, cardCode, '', true)
    return code === 0 && cards.some(({ balance }) => balance > 0)
  }
}

/** Cards are sold together or not at all, so checking a few is enough. */
export async function areSold(sale: CardSale) {
  const some = sale.giftCards.slice(0, 3)
  const answers = await Promise.all(some.map(({ giftCardCode }) => isSold(sale, giftCardCode)))
  return answers.every(Boolean) || undefined
}
