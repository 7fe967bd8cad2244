import { mustBeOpen } from '../../engine/months'
import { service, type Fields } from '../../service'
import { stockOfOthers, stockOfShops } from '../../till/cloud'
import { stockRow } from '../../till/goods'

export default service({
  QueryInvQty: ({ input, world }) => (input.queryInvQtyDtos as Fields[]).map((asked) => stockRow(world, asked)),
  /** What the other shops have together, and what one of them has. */
  CloudStockDate: ({ input, world }) => stockOfOthers(world, input),
  CloudStockDtlDate: ({ input, world }) => stockOfShops(world, input),
  ValidationMonthBalanc: ({ input, world }) => mustBeOpen(world, input.sbusinessTime),
})
