import { parameters } from '../engine/parameters'
import { stock } from '../engine/stock'
import { money, total } from '../engine/views'
import type { Fields } from '../service'
import { postageOf } from '../till/cloudStock'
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
import { paysAgain, unearnedCoupons, wrongCouponStates } from './benefits'
import { unpaidGoods, usedTwice } from './unpaidGoods'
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
export function saleDifferences(world: World, shown: ShownSale, saved: Fields): string[] {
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
  const comparisons = [
    [text(shown.lines), text(lines), 'goods'],
    [shown.amount, money(Number(saved.payamount) - total(benefits, 'amount')), 'sum'],
    [shown.pieces, total(lines, 'qty'), 'pieces'],
    [shown.member, member, 'member'],
  ]
  return comparisons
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
  const linesAmount = Number(order.InterDigitNum ?? 2) < 2 ? due : money(total(order.detailList, 'payamount'))
  const sums = [
    ['lines', linesAmount, due],
    ['payments', money(total(order.scPayList, 'amount')), money(due + postageOf(order))],
  ] as const
  return sums
    .filter(([, sum, wanted]) => sum !== wanted)
    .map(([what, sum, wanted]) => `${order.billCode}: its ${what} add up to ${sum}, not ${wanted}`)
}

/** An order moves its goods once, and nothing else does. */
function movesOnce(world: World, { billCode, detailList }: Order): string[] {
  const moves = stock(world).journal.filter(({ by }) => by.billCode === billCode)
  return [...new Set(detailList.map(({ skuId }) => Number(skuId)))].flatMap((skuId) => {
    const soldQty = total(
      detailList.filter((line) => Number(line.skuId) === skuId),
      'qty',
    )
    const goneQty = -total(
      moves.filter((move) => move.skuId === skuId),
      'qty',
    )
    return goneQty === soldQty
      ? []
      : [`${billCode}: ${soldQty} of ${catalogue(world).sku(skuId).productName} sold, ${goneQty} gone`]
  })
}

/** Returned goods are worth at most what was paid for them. */
function isWorth(world: World, order: Order): string[] {
  const returnedLines = orders(world).flatMap(({ detailList }) =>
    detailList.filter((line) => Number(line.qty) < 0 && line.sourceBillNo === order.billCode),
  )
  const returnedAmount = money(-total(returnedLines, 'payamount'))
  const paid = money(
    total(
      order.detailList.filter(({ qty }) => Number(qty) > 0),
      'payamount',
    ),
  )
  return returnedAmount > paid ? [`${order.billCode}: ${returnedAmount} came back of ${paid}`] : []
}

/** If the chain requires paper tickets, each sale has its own ticket number. A return may keep that of the sale. */
function lacksTicket(world: World, all: Order[]): string[] {
  if (parameters(world).SD0020 !== '1') return []
  const earlierTicketNos = new Set<unknown>()
  return all.flatMap(({ billCode, smallTicketNo, detailList }) => {
    const isKnown = earlierTicketNos.has(smallTicketNo) && !detailList.some(({ sourceBillNo }) => sourceBillNo)
    earlierTicketNos.add(smallTicketNo)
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
export function tillRules(world: World, { others: hasOtherSellers = false } = {}) {
  const earlierOrders = new Set(orders(world))
  const openingBalances = new Map(balances(world).map(({ code, balance }) => [code, balance]))
  const openingPoints = new Map(members(world).map(({ cardCode, integral }) => [cardCode, integral]))
  const newOrders = () => orders(world).filter((order) => !earlierOrders.has(order))
  const takings = takingsRules(world)
  const cards = () =>
    balances(world).flatMap(({ code, balance, isDisposable }) => {
      const payments = newOrders().flatMap(({ scPayList }) =>
        scPayList.filter(({ balanceNumber }) => balanceNumber === code),
      )
      const spent = total(payments, 'amount')
      // Nobody gets what is left on a single-use card, not even after a return.
      const isUsedUp = !!isDisposable && spent > 0 && balance === 0
      const had = isDisposable && payments.length ? Number(payments[0].amount) : openingBalances.get(code)!
      const wanted = money(had - spent)
      return balance === wanted || isUsedUp ? [] : [`card ${code} has ${balance}, not ${wanted}`]
    })
  /** Points are spent by the orders that they pay for, and a coupon pays for one order. */
  const benefits = () =>
    members(world).flatMap(({ cardCode, integral, coupons }) => {
      const memberOrders = newOrders().filter(({ mbCardCode }) => mbCardCode === cardCode)
      const spent = total(
        memberOrders.flatMap(({ scPayList }) =>
          scPayList
            .filter(({ payTypeId }) => Number(payTypeId) === 6)
            .map((payment) => ({ points: Math.sign(payment.amount) * Math.abs(payment.payNum) })),
        ),
        'points',
      )
      const expectedPoints = (openingPoints.get(cardCode) ?? integral) - spent
      const twice = coupons.filter(
        ({ couponCode }) =>
          total(
            memberOrders.flatMap(({ scPayList }) =>
              scPayList
                .filter(({ balanceNumber }) => balanceNumber === couponCode)
                .map(({ amount }) => ({ times: Math.sign(amount) })),
            ),
            'times',
          ) > 1,
      )
      return [
        ...(integral === expectedPoints ? [] : [`${cardCode} has ${integral} points, not ${expectedPoints}`]),
        ...twice.map(({ couponCode }) => `coupon ${couponCode} has paid twice`),
      ]
    })
  const held = () => [
    ...balances(world)
      .filter(({ code, balance }) => balance !== (freeOf(world, code) ?? balance))
      .map(({ code }) => `money of card ${code} is held for nobody`),
    ...openHolds(world).map(({ cardCode }) => `points or coupons of ${cardCode} are held for nobody`),
    // Fans' coupons are used and freed after the order. A till that shuts down in between does so when it reopens.
    ...wrongCouponStates(world, newOrders()),
  ]
  /**
   * Everything that a shift takes on a day is in one handover. Each handover has all that was taken since the previous
   * one. A day that was forgotten has its own handover later.
   */
  let handoverCount = handovers(world).length
  const handedOver = () => {
    const allHandovers = handovers(world)
    if (allHandovers.length === handoverCount) return []
    handoverCount = allHandovers.length
    const { classId } = allHandovers.at(-1)!
    const shiftHandovers = allHandovers.filter((one) => one.classId === classId)
    const days = new Set(shiftHandovers.map(({ saleDate }) => dayOf(Date.parse(saleDate))))
    const handedAmount = money(
      total(
        shiftHandovers.flatMap(({ sdPosShiftHandoverPaymentDtlDtos: sums }) => sums as Fields[]),
        'amount',
      ),
    )
    const takenAmount = money(
      total(
        newOrders()
          .filter(
            ({ posShiftId, createdTime, billDate }) =>
              posShiftId === classId && days.has(dayOf(Date.parse(String(createdTime ?? billDate)))),
          )
          .flatMap(({ scPayList }) => scPayList),
        'amount',
      ),
    )
    return handedAmount === takenAmount ? [] : [`the shift took ${takenAmount}, and has handed over ${handedAmount}`]
  }
  const strayMoves = () => {
    const known = new Set(orders(world).map(({ billCode }) => billCode))
    return stock(world)
      .journal.filter(({ by }) => by.kind === 'till' && !known.has(by.billCode))
      .map(({ by }) => `${by.billCode} moved goods and is no order`)
  }
  return {
    made: newOrders,
    held,
    owed: () => owedByWallets(world, newOrders()),
    waiting: () => holds(world),
    /** An order on hold is deleted when it has been sold. */
    stillWaits: (id: unknown) => (findHold(world, id) ? [`held order ${String(id)} is sold, and still waits`] : []),
    faults: () => [
      ...newOrders().flatMap((order) => [...addsUp(order), ...movesOnce(world, order), ...isWorth(world, order)]),
      ...newOrders().flatMap(({ billCode, employeeID }) => (Number(employeeID) ? [] : [`nobody has sold ${billCode}`])),
      ...(hasOtherSellers ? [] : refusedBehindMoney(world)),
      ...lacksTicket(world, newOrders()),
      ...unpaidGoods(world, newOrders()),
      ...usedTwice(newOrders()),
      ...paysAgain(world, newOrders()),
      ...unearnedCoupons(world, newOrders()),
      ...chargedOtherwise(world, [...newOrders(), ...(holds(world) as unknown as Order[])]),
      ...cards(),
      ...benefits(),
      ...strayMoves(),
      ...handedOver(),
      ...takings(),
    ],
  }
}
