import { activitiesFor } from '../../memberSystem/recharges'
import { service } from '../../service'

export default service({ GetMemberActvityForRecharge: ({ input }) => activitiesFor(Number(input.amount)) })
