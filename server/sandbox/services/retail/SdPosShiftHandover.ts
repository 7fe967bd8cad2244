import { among, fitting, from, like, newestFirst, pageOf, until } from '../../engine/list'
import { service, type Fields } from '../../service'
import { createHandover, findHandover, handovers, shiftSales, takenOver, type Handover } from '../../till/handovers'

/** The goods are asked for by the page. */
const shown = ({ sdPosShiftHandoverStockDtos: _goods, ...handover }: Handover) => ({
  ...handover,
  sdPosShiftHandoverStockDtos: [],
})

export default service({
  GetPosSaleData: ({ input, world }) => shiftSales(world, input),
  Create: ({ body, world }) => ({ id: createHandover(world, body as Fields) }),
  Get: ({ input, world }) => shown(findHandover(world, input.id)),
  GetSdPosShiftHandoverStock: ({ input, world }) =>
    pageOf(takenOver(world, findHandover(world, input.posShiftHandoverId)), input, (product) => product),
  GetAll({ input, world }) {
    const found = fitting(handovers(world), input, {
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
