import { money, total } from '../engine/views'
import type { Fields } from '../service'
import { orders } from '../till/orders'
import type { World } from '../world'
import { accountOf } from './cards'
import { vouchers } from './outsideCoupons'
import { addPoints, members } from './people'

/**
 * What a return gives back beside cash and wallets: points and coupons that pay for nothing in it, and money to cards and
 * accounts. Fans' coupons are nobody's: the till frees them itself.
 */
export function giveBack(world: World, order: Fields) {
  const { mbCardCode, scPayList } = order
  const member = members(world).find(({ cardCode }) => cardCode === mbCardCode)
  const ofReturn = (scPayList as Fields[]).filter((payment) => payment.ofReturn)
  const sources = new Set(ofReturn.map(({ sourceSeq }) => sourceSeq))
  for (const seq of sources) {
    const lines = ofReturn.filter(({ sourceSeq }) => sourceSeq === seq)
    const [{ payTypeId, balanceNumber }] = lines
    const back = money(-total(lines, 'amount'))
    if (!(back > 0)) continue
    const kind = Number(payTypeId)
    const coupon = [...(member?.coupons ?? []), ...vouchers(world)].find(
      ({ couponCode }) => couponCode === balanceNumber,
    )
    if (coupon && [5, 9].includes(kind)) coupon.used = false
    if (member && kind === 6)
      addPoints(
        world,
        member,
        -lines.reduce((sum, line) => sum + Math.sign(Number(line.amount)) * Number(line.dischargeIntegral ?? 0), 0),
        '退货返还',
      )
    const account = [4, 11].includes(kind) && accountOf(world, lines[0])
    if (account) account.balance = money(account.balance + back)
  }
  for (const code of freeDiscounts(world, order)) {
    const coupon = member?.coupons.find(({ couponCode }) => couponCode === code)
    if (coupon) coupon.used = false
  }
}

/** Coupons that have paid nothing, such as a discount: free once all their goods are back, and none were had with them instead. */
function freeDiscounts(world: World, order: Fields) {
  const back = (billCode: unknown) =>
    [...orders(world), order].filter(({ detailList }) =>
      (detailList as Fields[]).some((line) => Number(line.qty) < 0 && line.sourceBillNo === billCode),
    )
  return orders(world)
    .filter(({ billCode }) => back(billCode).includes(order))
    .flatMap(({ billCode, detailList, scPayList, couponList }) => {
      const returned = back(billCode).flatMap((one) =>
        (one.detailList as Fields[]).filter((line) => Number(line.qty) < 0 && line.sourceBillNo === billCode),
      )
      const sold = detailList.filter((line) => Number(line.qty) > 0)
      if (-total(returned, 'qty') < total(sold, 'qty')) return []
      const stillUsed = back(billCode).flatMap((one) => (one.couponList ?? []) as Fields[])
      return ((couponList ?? []) as Fields[])
        .map(({ couponCode }) => couponCode)
        .filter(
          (code) =>
            !stillUsed.some(({ couponCode }) => couponCode === code) &&
            !scPayList.some(({ balanceNumber }) => balanceNumber === code),
        )
    })
}
