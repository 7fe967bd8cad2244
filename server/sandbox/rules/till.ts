import { parameters } from '../engine/parameters'
import { stock } from '../engine/stock'
import { money, total } from '../engine/views'
import type { Fields } from '../service'
import { postageOf } from '../till/cloud'
import { handovers } from '../till/handovers'
import { findHold, holds } from '../till/holds'
import { orders, refusedOrders, type Order } from '../till/orders'
import type { World } from '../world'
import { catalogue } from '../world/catalogue'
import { dayOf } from '../world/clock'
import { balances, cardOperations } from '../memberSystem/cards'
import { fanCoupons } from '../memberSystem/outsideCoupons'
import { members } from '../memberSystem/people'
import { openHolds } from '../memberSystem/holds'
import { paysAgain, paysTooEarly, usedOrFree } from './benefits'
import { isPaidFor, usedTwice } from './paidFor'
import { chargedOtherwise } from './prices'
import { owedByWallets } from './refunds'
import { takingsRules } from './takings'

/** A sale as a screen shows it. */
export interface ShownSale {
  lines: { name: string; qty: number; amount: number }[]
  pieces: number
  amount: number
  /** The member's name; empty if the sale has no member. */
  member: string
}

const text = (lines: ShownSale['lines']) =>
  lines
    .map(({ name, qty, amount }) => `${name} ×${qty} ¥${amount.toFixed(2)}`)
    .sort()
    .join(', ')

/** What is saved or sent is what the screen showed last. */
export function differsFrom(world: World, shown: ShownSale, saved: Fields): string[] {
  const lines = (saved.detailList as Fields[]).map((line) => ({
    name: catalogue(world).sku(line.skuId ?? line.skuID).productName,
    qty: Number(line.qty),
    amount: Number(line.payamount),
  }))
  const member = members(world).find(({ cardCode }) => cardCode === saved.mbCardCode)?.memberName ?? ''
  // The screen shows what is left to pay in money, so coupons and points are subtracted.
  const benefits = ((saved.scPayList ?? []) as Fields[]).filter(
    ({ payTypeId, ofReturn }) => !ofReturn && [5, 6].includes(Number(payTypeId)),
  )
  const said = [
    [text(shown.lines), text(lines), 'goods'],
    [shown.amount, money(Number(saved.payamount) - total(benefits, 'amount')), 'sum'],
    [shown.pieces, total(lines, 'qty'), 'pieces'],
    [shown.member, member, 'member'],
  ]
  return said
    .filter(([one, other]) => one !== other)
    .map(([one, other, what]) => `${saved.billCode}: its ${what} were "${one}" on the screen, and are "${other}"`)
}

/** Cards, and coupons and vouchers that belong to no member, may change prices after the cart has been left. */
export const isPricedAtPayment = (world: World, { scPayList, couponList }: Order) =>
  scPayList.some(({ payTypeId }) => [8, 9, 11].includes(Number(payTypeId))) ||
  ((couponList ?? []) as Fields[]).some((coupon) =>
    fanCoupons(world).some(({ couponCode }) => couponCode === coupon.couponCode),
  )

/** Whether an order uses a member's coupons or points. */
export const usesBenefits = ({ scPayList, couponList }: Order) =>
  !!couponList?.length || scPayList.some(({ payTypeId }) => Number(payTypeId) === 6)

/** Lines add up to their total, and so do payments less change, to the cent. */
function addsUp(order: Order): string[] {
  const due = money(Number(order.payamount))
  // How far a rounded total may differ from its lines is checked when the order is made.
  const lines = Number(order.InterDigitNum ?? 2) < 2 ? due : money(total(order.detailList, 'payamount'))
  const sums = [
    ['lines', lines, due],
    ['payments', money(total(order.scPayList, 'amount')), money(due + postageOf(order))],
  ] as const
  return sums
    .filter(([, sum, wanted]) => sum !== wanted)
    .map(([what, sum, wanted]) => `${order.billCode}: its ${what} add up to ${sum}, not ${wanted}`)
}

/** An order moves its goods once, and nothing else does. */
function movesOnce(world: World, { billCode, detailList }: Order): string[] {
  const moved = stock(world).journal.filter(({ by }) => by.billCode === billCode)
  return [...new Set(detailList.map(({ skuId }) => Number(skuId)))].flatMap((skuId) => {
    const sold = total(
      detailList.filter((line) => Number(line.skuId) === skuId),
      'qty',
    )
    const gone = -total(
      moved.filter((move) => move.skuId === skuId),
      'qty',
    )
    return gone === sold
      ? []
      : [`${billCode}: ${sold} of ${catalogue(world).sku(skuId).productName} sold, ${gone} gone`]
  })
}

/** Returned goods are worth at most what was paid for them. */
function isWorth(world: World, order: Order): string[] {
  const back = orders(world).flatMap(({ detailList }) =>
    detailList.filter((line) => Number(line.qty) < 0 && line.sourceBillNo === order.billCode),
  )
  const returned = money(-total(back, 'payamount'))
  const paid = money(
    total(
      order.detailList.filter(({ qty }) => Number(qty) > 0),
      'payamount',
    ),
  )
  return returned > paid ? [`${order.billCode}: ${returned} came back of ${paid}`] : []
}

/** If the chain requires paper tickets, each sale has its own ticket number. A return may keep that of the sale. */
function lacksTicket(world: World, all: Order[]): string[] {
  if (parameters(world).SD0020 !== '1') return []
  const earlier = new Set<unknown>()
  return all.flatMap(({ billCode, smallTicketNo, detailList }) => {
    const isKnown = earlier.has(smallTicketNo) && !detailList.some(({ sourceBillNo }) => sourceBillNo)
    earlier.add(smallTicketNo)
    return !smallTicketNo || isKnown ? [`${billCode} has "${String(smallTicketNo)}" for a ticket's number`] : []
  })
}

const freeOf = (world: World, giftCardCode: string) =>
  (cardOperations.QueryGiftCard(world, { giftCardCode, notCheckPwd: true }).resultInfo as Fields[] | undefined)?.[0]
    ?.balance as number | undefined

/** Every customer who has paid has an order. */
const refusedBehindMoney = (world: World) =>
  refusedOrders(world).flatMap(({ order: { billCode, scPayList }, why }) => {
    const paid = ((scPayList ?? []) as Fields[]).filter(({ amount }) => Number(amount))
    const payments = paid.map(({ amount, paymentName }) => `${Number(amount).toFixed(2)} by ${String(paymentName)}`)
    return paid.length ? [`${String(billCode)} is refused behind ${payments.join(', ')}: ${why}`] : []
  })

/**
 * Watches the till's books from now on. The caller says whether a sale is open, because without one nothing may be
 * held. If `others` sell, too, an order may be refused, because they may have sold the same goods or the same held
 * order.
 */
export function tillRules(world: World, { others = false } = {}) {
  const before = new Set(orders(world))
  const opening = new Map(balances(world).map(({ code, balance }) => [code, balance]))
  const points = new Map(members(world).map(({ cardCode, integral }) => [cardCode, integral]))
  const made = () => orders(world).filter((order) => !before.has(order))
  const takings = takingsRules(world)
  const cards = () =>
    balances(world).flatMap(({ code, balance, isDisposable }) => {
      const payments = made().flatMap(({ scPayList }) =>
        scPayList.filter(({ balanceNumber }) => balanceNumber === code),
      )
      const spent = total(payments, 'amount')
      // Nobody gets what is left on a single-use card, not even after a return.
      const isUsedUp = !!isDisposable && spent > 0 && balance === 0
      const had = isDisposable && payments.length ? Number(payments[0].amount) : opening.get(code)!
      const wanted = money(had - spent)
      return balance === wanted || isUsedUp ? [] : [`card ${code} has ${balance}, not ${wanted}`]
    })
  /** Points are spent by the orders that they pay for, and a coupon pays for one order. */
  const benefits = () =>
    members(world).flatMap(({ cardCode, integral, coupons }) => {
      const own = made().filter(({ mbCardCode }) => mbCardCode === cardCode)
      const spent = total(
        own.flatMap(({ scPayList }) =>
          scPayList
            .filter(({ payTypeId }) => Number(payTypeId) === 6)
            .map((payment) => ({ points: Math.sign(payment.amount) * Math.abs(payment.payNum) })),
        ),
        'points',
      )
      const wanted = (points.get(cardCode) ?? integral) - spent
      const twice = coupons.filter(
        ({ couponCode }) =>
          total(
            own.flatMap(({ scPayList }) =>
              scPayList
                .filter(({ balanceNumber }) => balanceNumber === couponCode)
                .map(({ amount }) => ({ times: Math.sign(amount) })),
            ),
            'times',
          ) > 1,
      )
      return [
        ...(integral === wanted ? [] : [`${cardCode} has ${integral} points, not ${wanted}`]),
        ...twice.map(({ couponCode }) => `coupon ${couponCode} has paid twice`),
      ]
    })
  const held = () => [
    ...balances(world)
      .filter(({ code, balance }) => balance !== (freeOf(world, code) ?? balance))
      .map(({ code }) => `money of card ${code} is held for nobody`),
    ...openHolds(world).map(({ cardCode }) => `points or coupons of ${cardCode} are held for nobody`),
    // Fans' coupons are used and freed after the order. A till that shuts down in between does so when it reopens.
    ...usedOrFree(world, made()),
  ]
  /**
   * Everything that a shift takes on a day is in one handover. Each handover has all that was taken since the previous
   * one. A day that was forgotten has its own handover later.
   */
  let handed = handovers(world).length
  const handedOver = () => {
    const all = handovers(world)
    if (all.length === handed) return []
    handed = all.length
    const { classId } = all.at(-1)!
    const own = all.filter((one) => one.classId === classId)
    const days = new Set(own.map(({ saleDate }) => dayOf(Date.parse(saleDate))))
    const is = money(
      total(
        own.flatMap(({ sdPosShiftHandoverPaymentDtlDtos: sums }) => sums as Fields[]),
        'amount',
      ),
    )
    const wanted = money(
      total(
        made()
          .filter(
            ({ posShiftId, createdTime, billDate }) =>
              posShiftId === classId && days.has(dayOf(Date.parse(String(createdTime ?? billDate)))),
          )
          .flatMap(({ scPayList }) => scPayList),
        'amount',
      ),
    )
    return is === wanted ? [] : [`the shift took ${wanted}, and has handed over ${is}`]
  }
  const strayMoves = () => {
    const known = new Set(orders(world).map(({ billCode }) => billCode))
    return stock(world)
      .journal.filter(({ by }) => by.kind === 'till' && !known.has(by.billCode))
      .map(({ by }) => `${by.billCode} moved goods and is no order`)
  }
  return {
    made,
    held,
    owed: () => owedByWallets(world, made()),
    waiting: () => holds(world),
    /** An order on hold is deleted when it has been sold. */
    stillWaits: (id: unknown) => (findHold(world, id) ? [`held order ${String(id)} is sold, and still waits`] : []),
    faults: () => [
      ...made().flatMap((order) => [...addsUp(order), ...movesOnce(world, order), ...isWorth(world, order)]),
      ...made().flatMap(({ billCode, employeeID }) => (Number(employeeID) ? [] : [`nobody has sold ${billCode}`])),
      ...(others ? [] : refusedBehindMoney(world)),
      ...lacksTicket(world, made()),
      ...isPaidFor(world, made()),
      ...usedTwice(made()),
      ...paysAgain(world, made()),
      ...paysTooEarly(world, made()),
      ...chargedOtherwise(world, [...made(), ...(holds(world) as unknown as Order[])]),
      ...cards(),
      ...benefits(),
      ...strayMoves(),
      ...handedOver(),
      ...takings(),
    ],
  }
}
