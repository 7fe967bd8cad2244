import { recharge, recharges, reverse } from '../../memberSystem/recharges'
import { service, type Asking } from '../../service'
import { atTill } from '../../till/access'

/** The original top-up of a reversal, with the shop that was paid. */
const topUpAsked = ({ input, world }: Asking) =>
  recharges(world).flatMap(({ billNo, channelId }) => (billNo === input.billNo ? { shopId: channelId } : []))

export default service(atTill(topUpAsked), {
  Recharge: ({ input, world }) => recharge(world, input),
  Reversal: ({ input, world, user }) => reverse(world, input, user.userName),
})
