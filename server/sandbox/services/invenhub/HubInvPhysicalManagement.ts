import { mustBeOpen } from '../../engine/months'
import { service, type Fields } from '../../service'
import { stockRow } from '../../till/goods'

export default service({
  QueryInvQty: ({ input, world }) => (input.queryInvQtyDtos as Fields[]).map((asked) => stockRow(world, asked)),
  ValidationMonthBalanc: ({ input, world }) => mustBeOpen(world, input.sbusinessTime),
})
