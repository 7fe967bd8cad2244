import { mustBeOpen } from '../../engine/months'
import { service } from '../../service'

export default service({
  ValidationMonthBalanc: ({ input, world }) => mustBeOpen(world, input.sbusinessTime),
})
