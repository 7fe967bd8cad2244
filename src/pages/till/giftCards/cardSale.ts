import { isRefusal } from '@/changes'
import type { Member } from '@/members'
import type { Employee, Payment, till } from '@/pos/sale'
import { createService, serviceCalls } from '@/tillServices'
import { giftCardSales } from './cardCart'
import { cardTotal, type GiftCardLine } from './giftCard'
import { unsoldCard, type CardSeller } from './unsoldCards'

/** The sale of cards, as the member system gets it, and how its cards are asked for: also after a restart. */
export interface CardSale extends CardSeller {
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
 * Cards are sold together or not at all, and a sold card isn't for sale any more: a few tell of all. A service may also refuse
 * one that is sold.
 */
export async function areSold(sale: CardSale) {
  const unsold = await Promise.all(
    sale.giftCards.slice(0, 3).map(({ giftCardCode }) =>
      unsoldCard(sale, giftCardCode, 20_000).catch((error) => {
        if (!isRefusal(error)) throw error
      }),
    ),
  )
  return !unsold.some(Boolean) || undefined
}
