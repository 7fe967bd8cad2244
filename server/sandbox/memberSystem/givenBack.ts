import { money, total } from '../engine/views'
import type { Fields } from '../service'
import type { World } from '../world'
import { accountOf } from './cards'
import { vouchers } from './outsideCoupons'
import { members } from './people'

/**
 * What a return gives back beside cash and wallets: points and coupons that pay for nothing in it, and money to cards and
 * accounts. Fans' coupons are nobody's: the till frees them itself.
 */
export function giveBack(world: World, { mbCardCode, scPayList }: Fields) {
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
      member.integral -= lines.reduce(
        (sum, line) => sum + Math.sign(Number(line.amount)) * Number(line.dischargeIntegral ?? 0),
        0,
      )
    const account = [4, 11].includes(kind) && accountOf(world, lines[0])
    if (account) account.balance = money(account.balance + back)
  }
}
