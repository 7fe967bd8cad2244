import { refuse, service } from '../../service'
import { ownBills } from '../../engine/ownership'
import { order, outbound, shipment } from '../../wholesale/kinds'
import { circulation, joined, rowOf, saleMethods } from '../../wholesale/methods'

const saleTypes = ['现货批发', '直发', '期货订货'].map((itemName, index) => ({
  id: index + 41,
  itemValue: index + 1,
  itemCode: `XS${index + 1}`,
  itemName,
}))

export default service(['WholesaleApp'], {
  ...saleMethods(order, {
    lines: 'saleSoDtls',
    query: 'GetSaleSoDtlList',
    bySku: 'GetSaleSoDtlListBySkuIds',
    id: 'soId',
  }),
  Circulation: circulation(shipment),
  GetJoinSaleDn: joined(order, shipment),
  GetJoinInvDo: joined(order, shipment, outbound),
  SearchSaleTypeByPermission: () => saleTypes,
  GetSaleSoBySbillNo(request) {
    const { input, world } = request
    const bill = ownBills(request, order).find(({ billCode }) => billCode === input.sbillNo) ?? refuse('来源单不存在')
    return rowOf(world, order, bill)
  },
})
