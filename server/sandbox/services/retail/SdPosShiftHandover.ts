import { among, fitting, from, like, newestFirst, pageOf, until } from '../../engine/list'
import { owns } from '../../engine/own'
import { service, type Fields, type Asking } from '../../service'
import { createHandover, findHandover, handovers, shiftSales, takenOver, type Handover } from '../../till/handovers'
import { atTill } from '../../till/access'

/** The goods are left out, since another call returns them page by page. */
const shown = ({ sdPosShiftHandoverStockDtos: _goods, ...handover }: Handover) => ({
  ...handover,
  sdPosShiftHandoverStockDtos: [],
})

const named = ({ input, world }: Asking) =>
  handovers(world).find(({ id }) => id === Number(input.posShiftHandoverId ?? input.id))

export default service(atTill(named), {
  GetPosSaleData: ({ input, world }) => shiftSales(world, input),
  Create: ({ body, world }) => ({ id: createHandover(world, body as Fields) }),
  Get: ({ input, world }) => shown(findHandover(world, input.id)),
  GetSdPosShiftHandoverStock: ({ input, world }) =>
    pageOf(takenOver(world, findHandover(world, input.posShiftHandoverId)), input, (product) => product),
  GetAll(request) {
    const { input, world } = request
    const own = handovers(world).filter(({ shopId }) => owns(request, { shopId }))
    const found = fitting(own, input, {
      ouId: among('ouId'),
      shopId: among('shopId'),
      classIds: among('classId'),
      billCode: like('billCode'),
      saleStartTIme: from('saleDate'),
      saleEndTIme: until('saleDate'),
      cashierId: (handover, asked) =>
        (handover as Handover).sdPosShiftHandoverCashierDtos.some((line: Fields) => among('cashierId')(line, asked)),
    })
    return pageOf(newestFirst(found), input, shown)
  },
})
