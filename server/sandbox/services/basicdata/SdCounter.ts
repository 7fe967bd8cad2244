import { paged, service } from '../../service'
import { counters } from '../../till/tills'

export default service({
  GetRetailCounters: ({ input, world }) => paged(counters(world).filter((counter) => counter.shopID === Number(input.shopID)), { ...input, maxResultCount: 999 }),
  /** Kitchens and bars have printers of their own; this shop has none. */
  GetCounterPrintList: () => [],
  UpdateCounterTermno: () => true,
})
