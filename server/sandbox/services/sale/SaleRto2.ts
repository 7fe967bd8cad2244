import { ownBill } from '../../engine/ownership'
import { countedIn } from '../../scanJobs/counted'
import { bookSale, lines, openPieces, sources, sum } from '../../scanJobs/sales'
import { ofChain, only, service } from '../../service'
import { inbound, saleReturn } from '../../wholesale/kinds'

const menus = ['WholesaleApp', 'ShopTools']
/** The calls by which handhelds receive returns. */
export default service(ofChain(...menus), {
  GetRtoAppList: only(menus, (request) =>
    sources(request, saleReturn, 'rtoId', (bill) => sum(openPieces(request.world, bill, inbound))),
  ),
  QueryScanDtl: (request) => lines(request, ownBill(request, saleReturn, request.input.rtoIds?.[0]), inbound),
  CreateByScan: (request) =>
    bookSale(request, inbound, ownBill(request, saleReturn, request.input.rtoId), countedIn(request.input.detail)),
})
