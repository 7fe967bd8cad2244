import { recharge, reverse } from '../../memberSystem/recharges'
import { service } from '../../service'
import { atTill } from '../../till/access'

export default service(atTill(), {
  Recharge: ({ input, world }) => recharge(world, input),
  Reversal: ({ input, world, user }) => reverse(world, input.billNo, user.userName),
})
