import { AMONTDECIMAL, plainDigits } from '@/common'
import { add, divide, multiply } from '@/common/posArithmetic'

/** A kind of gift card, as the list of kinds has it. */
export interface CardKind {
  id: number
  giftcardName: string
  backgroundPicture?: string
  pictureUrl?: string
  /** The worth of a card; 0 when that is chosen at the sale. */
  money: number
  price: number
  minDenomination: number
  maxDenomination: number
}

/** A card in the sale. */
export interface GiftCardLine {
  giftCardDetailId: number
  giftCardCode: string
  saleOrderId: number
  giftCardName: string
  pictureUrl: string
  money: number
  price: number
  minDenomination: number
  maxDenomination: number
  denomination: number
  actualPrice: number
  discount: string
  fixedDenominationStr: string
}

/** The amount in a typed text: its first number, cut to cents. */
export function amountOf(text: string | number) {
  const [whole = '', ...rest] = plainDigits(String(text))
    .replace(/[^\d.]/g, '')
    .split('.')
  return Number(`${whole}.${rest.join('').slice(0, 2)}`) || 0
}

/** The price of a card as a part of its face value. */
export const discountOf = (
  { actualPrice, denomination }: Pick<GiftCardLine, 'actualPrice' | 'denomination'>,
  decimals = 2,
) => AMONTDECIMAL(denomination ? divide(actualPrice, denomination) : 1, decimals)

type Bounds = Pick<GiftCardLine, 'minDenomination' | 'maxDenomination'>

/** Without both bounds a card may have any worth. */
export const isInRange = (amount: number, { minDenomination: min, maxDenomination: max }: Bounds) =>
  !min || !max || (amount >= min && amount <= max)

/** The nearest worth that a card of this kind may have. */
export const nearestInRange = (amount: number, { minDenomination: min, maxDenomination: max }: Bounds) => {
  const raised = Math.max(amount, min)
  return max ? Math.min(raised, max) : raised
}

export const cardTotal = (lines: Pick<GiftCardLine, 'actualPrice'>[]) =>
  lines.reduce((sum, { actualPrice }) => add(sum, actualPrice), 0)
export const sumOf = (qty: number, price: number) => multiply(qty, price)
