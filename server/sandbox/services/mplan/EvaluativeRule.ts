import { paged, service } from '../../service'
import { scoringRules } from '../../styleSelection/plan'

export default service(['styleSelection'], { GetAll: ({ input }) => paged(scoringRules, input) })
