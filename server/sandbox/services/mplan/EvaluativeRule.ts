import { scoringRules } from '../../design/plan'
import { paged, service } from '../../service'

export default service(['styleSelection'], { GetAll: ({ input }) => paged(scoringRules, input) })
