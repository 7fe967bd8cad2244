import { money, total } from '../engine/views'
import { refuse, type Fields } from '../service'
import { spendOn } from '../till/gateway'
import type { World } from '../world'
import { balances } from './cards'
import { recordServiceSale } from './recharges'

interface Kind {
  id: number
  giftcardName: string
  prefix: string
  count: number
  /** 0 means that the value is chosen at the sale. */
  money: number
  price: number
  minDenomination: number
  maxDenomination: number
  colour: string
}

/** The kinds of gift card: with a fixed value, sold below their value, and with any value. */
export const cardKinds: Kind[] = [
  {
    id: 1,
    giftcardName: '心意卡 100 元',
    prefix: 'XY',
    count: 1200,
    money: 100,
    price: 100,
    minDenomination: 100,
    maxDenomination: 100,
    colour: '#b8483f',
  },
  {
    id: 2,
    giftcardName: '节日卡 200 元',
    prefix: 'JR',
    count: 60,
    money: 200,
    price: 180,
    minDenomination: 200,
    maxDenomination: 200,
    colour: '#2f5a49',
  },
  {
    id: 3,
    giftcardName: '随心卡',
    prefix: 'SX',
    count: 40,
    money: 0,
    price: 0,
    minDenomination: 50,
    maxDenomination: 1000,
    colour: '#2f4a73',
  },
]
export const backgroundOf = (id: number) => `giftCards/${id}.svg`

/** The drawn picture of a card. */
export function drawnCard(path: string) {
  const kind = cardKinds.find(({ id }) => backgroundOf(id) === path)
  return (
    kind &&
    `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 96 60"><path fill="${kind.colour}" d="M0 0h96v60H0z"/><path fill="none" stroke="#fff9" stroke-width="3" d="M0 38h96M66 0v60M66 38c-16-2-18-18-8-18 6 0 8 10 8 18 0-8 2-18 8-18 10 0 8 16-8 18"/></svg>`
  )
}

const codeOf = ({ prefix }: Kind, number: number) => `${prefix}${String(number).padStart(6, '0')}`
const soldCodes = (world: Pick<World, 'keep'>) => world.keep('soldGiftCards', () => new Set<string>())

/** The unsold cards of a kind. */
export const cardsOf = (world: World, kind: Kind) =>
  Array.from({ length: kind.count }, (_, index) => ({
    id: kind.id * 10_000 + index + 1,
    card: codeOf(kind, index + 1),
  })).filter(({ card }) => !soldCodes(world).has(card))

export function findCard(world: World, code: unknown) {
  const card = String(code).trim().toUpperCase()
  for (const kind of cardKinds) {
    const found = cardsOf(world, kind).find((one) => one.card === card)
    if (found) return { kind, ...found }
  }
  return undefined
}

/** Sells all of the cards or none. They can be used at once. */
export function sellCards(world: World, sale: Fields) {
  const { giftCards, payments, amount } = sale
  const lines = (giftCards ?? []) as Fields[]
  if (!lines.length) refuse('没有礼品卡')
  if (
    money(total(lines, 'actualPrice')) !== money(Number(amount)) ||
    money(total((payments ?? []) as Fields[], 'payAmount')) !== money(Number(amount))
  )
    refuse('支付金额与售价不一致')
  if (new Set(lines.map(({ giftCardCode }) => giftCardCode)).size < lines.length) refuse('卡号重复')
  for (const { giftCardCode, denomination, saleOrderId } of lines) {
    const kind = cardKinds.find(({ id }) => id === Number(saleOrderId))
    if (soldCodes(world).has(giftCardCode) || !kind || !String(giftCardCode).startsWith(kind.prefix))
      refuse(`礼品卡 ${String(giftCardCode)} 已售出或不存在`)
    if (
      kind!.money
        ? Number(denomination) !== kind!.money
        : Number(denomination) < kind!.minDenomination || Number(denomination) > kind!.maxDenomination
    )
      refuse(`礼品卡 ${String(giftCardCode)} 的面额不正确`)
  }
  for (const { payTypeId, payAmount, outTradeNo } of (payments ?? []) as Fields[])
    spendOn(world, '礼品卡销售', Number(payTypeId), Math.round(Number(payAmount) * 100), outTradeNo)
  for (const { giftCardCode, giftCardName, denomination } of lines) {
    soldCodes(world).add(giftCardCode)
    balances(world).push({ code: giftCardCode, name: giftCardName, balance: Number(denomination) })
  }
  recordServiceSale(world, sale)
  return true
}
