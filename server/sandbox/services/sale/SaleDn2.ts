import type { Bill } from '../../engine/kind'
import { ownBill } from '../../engine/ownership'
import { parameters } from '../../engine/parameters'
import { countedIn, scanPage, without, type Counted } from '../../scanJobs/counted'
import { bookSale, draftSale, openPieces, sources, sum } from '../../scanJobs/sales'
import { ofChain, only, refuse, service, type Request } from '../../service'
import { outbound, shipment } from '../../wholesale/kinds'
import type { World } from '../../world'

/** The picked pieces of a shipment that wait for the second count, if the chain has one. */
const pickedOf = (world: World, bill: Bill): Counted[] =>
  parameters(world).Sale0025 === '1' ? (bill.picked ?? []) : []
const shipmentOf = (request: Request) => ownBill(request, shipment, request.input.dnId ?? request.input.dnIds?.[0])

/** Only one user at a time picks a shipment, and one reviews it. */
function hold(request: Request) {
  const { input, user } = request
  const bill = shipmentOf(request)
  const [id, name] = input.isReviewer || input.islReview ? ['reviewId', 'reviewer'] : ['pickId', 'picker']
  if (bill[id] && bill[id] !== user.userId) refuse('当前单据已被占用，请重新选择出货单')
  Object.assign(bill, { [id]: user.userId, [name]: user.userName })
  return bill
}

/** Lets others go on with a shipment. */
const release = (bill: Bill) => Object.assign(bill, { pickId: 0, picker: '', reviewId: 0, reviewer: '', picked: [] })

const menus = ['WholesaleApp', 'ShopTools']
/** The calls by which handhelds pick and review shipments. */
export default service(ofChain(...menus), {
  GetDnAppList: only(menus, (request) => {
    const { input, user, world } = request
    const [holder, isReviewer] = input.isReviewer ? ['reviewId', true] : ['pickId', false]
    return sources(request, shipment, 'dnId', (bill) => {
      const isFree = !bill[holder] || bill[holder] === user.userId
      return isFree && isReviewer === pickedOf(world, bill).length > 0
        ? sum(isReviewer ? pickedOf(world, bill) : openPieces(world, bill, outbound))
        : 0
    })
  }),
  GetOccupancy(request) {
    const { pickId = 0, reviewId = 0 } = shipmentOf(request)
    return { pickId, reviewId }
  },
  Occupy: (request) => void hold(request),
  QueryScanDtl(request) {
    const { input, world } = request
    const bill = shipmentOf(request)
    const openLines = openPieces(world, bill, outbound)
    const unpickedLines = without(openLines, pickedOf(world, bill))
    if (!input.isReviewer) return scanPage(world, unpickedLines, input)
    const pickedQty = (skuId: number, batchNo: string) =>
      openLines.reduce(
        (total, line, index) =>
          total + (line.skuId === skuId && line.batchNo === batchNo ? line.qty - unpickedLines[index].qty : 0),
        0,
      )
    return scanPage(world, openLines, input, ({ skuId, batchNo }) => ({ pickQty: pickedQty(skuId, batchNo) }))
  },

  CreateAppPick(request) {
    const counted = countedIn(request.input.invDoDtlReview)
    const bill = hold(request)
    if (pickedOf(request.world, bill).length) refuse('出货单已拣货，等待复核')
    draftSale(request, outbound, bill, counted)
    bill.picked = counted
  },
  CreateAppInvDo(request) {
    const bill = hold(request)
    const booked = bookSale(request, outbound, bill, countedIn(request.input.invDoDtlReview))
    release(bill)
    return booked
  },
  CreateAppInvDoReview(request) {
    const reviewed = countedIn(request.input.invDoDtlReview)
    const bill = hold(request)
    const picked = pickedOf(request.world, bill)
    const missingQty = sum(without(picked, reviewed))
    if (sum(picked) - missingQty < sum(reviewed)) refuse('不能超过拣货数')
    if (missingQty && parameters(request.world).Sale0026 === '1') refuse('复核数量必须等于拣货数量')
    const booked = bookSale(request, outbound, bill, reviewed)
    release(bill)
    return booked
  },
})
