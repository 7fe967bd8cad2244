import { ServerError, type Translate } from '@/api'
import { add } from '@/common/posArithmetic'
import { CheckOccupy, CreateIntegralOccupy, OccupyDeposit, type GiftCard } from '@/members'
import { dialogs, withLoading } from '@/platform'
import { sale } from '../sale/state'
import { calculation } from '../cart/cart'
import { followRegularPrices } from '../members/applyBenefits'
import { benefitsInUse, regularPriceRules } from '../cart/benefitKinds'
import { hasBenefits, reserveBenefits, writeBenefits } from '../members/benefits'
import { askToReserve, freeLost, dropReservation } from '../members/lostReservations'
import { salesPromotionCalculation } from '../promotions/repricing'
import { keepSale } from '../sale/keepSale'
import { DigitalTypeParameters } from '../counter/parameters'
import { currencies, toBePaidAmount } from './money'
import { checkout, isLocked } from '../sale/checkout'
import { paymentKinds, paymentOf, type Payment, type PaymentMethod } from '../sale/payment'

const cardOfMember = () => String(sale.memberDetail?.cardCode ?? '')
const isOf = (kind: number) => (payment: Payment) =>
  payment.payTypeid === kind && !payment.ofReturn && !!payment.storedValueRespondCode

/**
 * Frees what an earlier try may have reserved on a card or an account without an answer: else the customer's own money is
 * missing from the balance.
 */
export async function freeLostReservation(number: string, kind: 'card' | 'account') {
  const freed = await freeLost(kind, number)
  if (freed.every(({ code }) => code)) return
  // Earlier reservations of this sale there are free now too: their payments have to be entered once more.
  const numberOf = (payment: Payment) =>
    payment.payTypeid === paymentKinds.storedValue ? cardOfMember() : String(payment.balanceNumber)
  checkout.payments = checkout.payments.filter(
    (payment) => !payment.storedValueRespondCode || numberOf(payment).toLowerCase() !== number.toLowerCase(),
  )
}

async function reserve<T>(number: string, kind: 'card' | 'account', ask: () => Promise<T>) {
  await freeLostReservation(number, kind)
  return askToReserve(kind, number, ask)
}

function take(payment: Payment) {
  checkout.payments = [...checkout.payments, payment]
  keepSale()
}

/** The reservation of a payment on a card or an account. */
function reservedBy({ payTypeid, balanceNumber, storedValueRespondCode }: Payment) {
  const code = String(storedValueRespondCode)
  return payTypeid === paymentKinds.giftCard
    ? { kind: 'card' as const, number: String(balanceNumber), code }
    : { kind: 'account' as const, number: cardOfMember(), code }
}

/** Takes back every payment that is reserved on a card or an account, or one of them. */
export function releaseBalances(only?: Payment) {
  const reserved = checkout.payments.filter((payment) =>
    only ? payment === only : isOf(paymentKinds.giftCard)(payment) || isOf(paymentKinds.storedValue)(payment),
  )
  if (!reserved.length) return
  dropReservation(...reserved.map(reservedBy))
  checkout.payments = checkout.payments.filter((payment) => !reserved.includes(payment))
  followGiftCards()
  keepSale()
}

/** Pays with a gift card: the amount is reserved on it until the order is made. A card for one use is charged fully. */
export async function useGiftCard(method: PaymentMethod, card: GiftCard, amount: number) {
  const respondCode = await reserve(card.giftCardCode, 'card', async () => {
    const reserved = await CreateIntegralOccupy(cardOfMember(), card.giftCardCode, amount)
    return reserved.respondCode ?? ''
  })
  const {
    giftCardCode,
    giftCardName: giftcardName,
    disCount: discount,
    regularSaleEnabled,
    isDisposable: isOneOff,
  } = card
  const due = toBePaidAmount()
  // A card for one use pays no more than is due, and the rest of it is lost. If another card pays too much, that is
  // shown and can be taken back: a wallet's payment may have arrived meanwhile.
  const paidAmount = isOneOff && due > 0 ? Math.min(amount, due) : amount
  take({
    ...paymentOf(method, currencies()[0], paidAmount, amount),
    balanceNumber: giftCardCode,
    storedValueRespondCode: respondCode,
    isOneOff,
    otherInformationRecords: {
      discount,
      giftCardCode,
      cardBalance: add(card.balance, -amount),
      regularSaleEnabled,
      giftcardName,
      isOneOff,
    },
  })
}

/**
 * Pays from the member's account. An earlier reservation for this sale no longer counts, and is freed before the next
 * one.
 */
export async function returnStored(method: PaymentMethod, amount: number, t: Translate) {
  const earlier = checkout.payments.find(isOf(paymentKinds.storedValue))
  if (earlier) releaseBalances(earlier)
  const respondCode = await reserve(cardOfMember(), 'account', async () => {
    const reserved = await OccupyDeposit(cardOfMember(), amount)
    if (reserved.isSuccess) return reserved.respondCode
    const outcome = reserved.isSuccess === false ? 'refused' : 'unknown'
    throw new ServerError(reserved.message || t('depositNotHeld', '储值余额没有占用成功'), reserved, outcome)
  })
  take({ ...paymentOf(method, currencies()[0], amount, amount), storedValueRespondCode: respondCode })
}

/** Checks that the gift cards still reserve what they pay. Returns why not, or nothing. */
export async function giftCardFault(t: Translate): Promise<string | undefined> {
  const cards = checkout.payments.filter(isOf(paymentKinds.giftCard))
  if (!cards.length) return undefined
  const checkedCards = await CheckOccupy(
    cards.map((payment) => ({
      respondCode: String(payment.storedValueRespondCode),
      giftcardcode: String(payment.balanceNumber),
    })),
  )
  const codes = (fits: (card: (typeof checkedCards)[number]) => boolean) =>
    checkedCards
      .filter(fits)
      .map(({ giftCardCode }) => giftCardCode)
      .join()
  const [unusable, absent, released] = [
    codes(({ status }) => !status),
    codes(({ isExitis }) => !isExitis),
    codes(({ isReleased }) => isReleased),
  ]
  if (unusable) return t('GiftCardBeenNotAvailable', '礼品卡:{0}不可用', unusable)
  if (absent) return t('GiftCardBeenAbsent', '礼品卡:{0}不存在', absent)
  return released ? t('GiftCardBeenReleased', '礼品卡:{0}已被释放', released) : undefined
}

/** A scanner may read more than a card's number: this cuts characters off at both ends. */
export function cutCardCode(code: string) {
  const [start, end] = [DigitalTypeParameters('SD0070'), DigitalTypeParameters('SD0071')]
  return start > 0 || end > 0 ? code.slice(start, code.length - end) : undefined
}

/** A card that asks for regular prices was found: no promotion and no discount hold for as long as it pays. */
export function sellAtRegularPrice(card: GiftCard) {
  const others = sale.RegularGiftCard.filter((other) => other.giftCardCode !== card.giftCardCode)
  sale.RegularGiftCard = [...others, { ...card, regularSaleEnabled: true }]
  followRegularPrices()
}

/**
 * Ends the regular prices once no card that needs them pays. Call it when a card is taken back, or wasn't used after
 * all. While the sale has money that can't be handed back, prices stay until that is refunded.
 */
export function followGiftCards() {
  const paying = sale.RegularGiftCard.filter(({ giftCardCode }) =>
    checkout.payments.some((payment) => !payment.ofReturn && payment.balanceNumber === giftCardCode),
  )
  if (paying.length === sale.RegularGiftCard.length || isLocked()) return
  sale.RegularGiftCard = paying
  calculation()
}

/** Without the card or voucher a member's coupons and points can be used again: the cashier asks. */
export async function offerFreedBenefits(t: Translate) {
  const freed = sale.freedBenefits
  if (!freed || regularPriceRules().releases || isLocked()) return
  // A fan's coupon that was added meanwhile may not allow points beside it.
  const selection = benefitsInUse().some(({ benefit }) => benefit.integralDeductionDisabled)
    ? { ...freed, points: 0 }
    : freed
  if (!hasBenefits(selection)) return
  const mayReuse = await dialogs.confirm({
    content: t('useFreedBenefits', '商品已恢复原来的价格。重新使用会员的优惠券和积分？'),
    confirmText: t('useAgain', '重新使用'),
    cancelText: t('withoutBenefits', '不使用'),
  })
  if (mayReuse) {
    // Blocks the screen: if the payment were finished meanwhile, the benefits would stay reserved, or end up in the
    // next sale.
    await withLoading(t('holdingBenefits', '正在锁定优惠，请稍候'), async () => {
      await salesPromotionCalculation()
      writeBenefits(selection, await reserveBenefits(selection), t)
    })
  } else sale.freedBenefits = null
  calculation()
  sale.freedBenefits = null
}
