import { gradeRule } from '../../memberSystem/recharges'
import { service } from '../../service'

export default service({ Get: ({ input }) => ({ id: Number(input.id), ...gradeRule }) })
