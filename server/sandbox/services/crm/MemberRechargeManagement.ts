import { recharge, reverse } from '../../memberSystem/recharges'
import { service } from '../../service'

export default service({
  Recharge: ({ input, world }) => recharge(world, input),
  Reversal: ({ input, world, user }) => reverse(world, input.billNo, user.userName),
})
