import { among, fitting, from, like, newestFirst, pageOf, until } from '../../engine/list'
import { owns } from '../../engine/ownership'
import { service, type Fields, type Asking } from '../../service'
import { createHandover, findHandover, handovers, shiftSales, takenOver, type Handover } from '../../till/handovers'
import { atTill } from '../../till/access'

/** The goods are left out, since another call returns them page by page. */
const withoutGoods = ({ sdPosShiftHandoverStockDtos: _goods, ...handover }: Handover) => ({
  ...handover,
  sdPosShiftHandoverStockDtos: [],
})

const handoverAsked = ({ input, world }: Asking) =>
  handovers(world).find(({ id }) => id === Number(input.posShiftHandoverId ?? input.id))

export default service(atTill(handoverAsked), {
  GetPosSaleData: ({ input, world }) => shiftSales(world, input),
  Create: ({ body, world }) => ({ id: createHandover(world, body as Fields) }),
  Get: ({ input, world }) => withoutGoods(findHandover(world, input.id)),
  GetSdPosShiftHandoverStock: ({ input, world }) =>
    pageOf(takenOver(world, findHandover(world, input.posShiftHandoverId)), input, (product) => product),
  GetAll(request) {
    const { input, world } = request
    const ownHandovers = handovers(world).filter(({ shopId }) => owns(request, { shopId }))
    const matchingHandovers = fitting(ownHandovers, input, {
      ouId: among('ouId'),
      shopId: among('shopId'),
      classIds: among('classId'),
      billCode: like('billCode'),
      saleStartTIme: from('saleDate'),
      saleEndTIme: until('saleDate'),
      cashierId: (handover, asked) =>
        (handover as Handover).sdPosShiftHandoverCashierDtos.some((line: Fields) => among('cashierId')(line, asked)),
    })
    return pageOf(newestFirst(matchingHandovers), input, withoutGoods)
  },
})
