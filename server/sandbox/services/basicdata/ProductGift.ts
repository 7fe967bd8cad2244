import { service } from '../../service'
import { giftsOf } from '../../till/gifts'
import { atTill } from '../../till/access'

export default service(atTill(), { GetGiftRetails: ({ input, world }) => giftsOf(world, input) })
