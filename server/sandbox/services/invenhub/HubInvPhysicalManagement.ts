import { refuseClosedMonth } from '../../engine/closedMonths'
import { atTill } from '../../till/access'
import { only, service, type Fields } from '../../service'
import { stockOfOthers, stockOfShops } from '../../till/cloudStock'
import { stockRow } from '../../till/goods'

export default service(['ShopTools', 'MPOS', 'WholesaleApp'], {
  QueryInvQty: only(atTill(), ({ input, world }) =>
    (input.queryInvQtyDtos as Fields[]).map((asked) => stockRow(world, asked)),
  ),
  /** The stock of all other shops together, and of a single one. */
  CloudStockDate: only(atTill(), ({ input, world }) => stockOfOthers(world, input)),
  CloudStockDtlDate: only(atTill(), ({ input, world }) => stockOfShops(world, input)),
  ValidationMonthBalanc: ({ input, world }) => refuseClosedMonth(world, input.sbusinessTime),
})
