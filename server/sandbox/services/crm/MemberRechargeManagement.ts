import { recharge } from '../../memberSystem/recharges'
import { service } from '../../service'

export default service({ Recharge: ({ input, world }) => recharge(world, input) })
