import { activitiesFor } from '../../memberSystem/recharges'
import { service } from '../../service'
import { atTill } from '../../till/access'

export default service(atTill(), { GetMemberActvityForRecharge: ({ input }) => activitiesFor(Number(input.amount)) })
