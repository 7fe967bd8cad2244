import { service } from '../../service'
import { giftsOf } from '../../till/gifts'

export default service({ GetGiftRetails: ({ input, world }) => giftsOf(world, input) })
