import { service } from '../../service'
import { candidates } from '../../wholesale/candidates'
import { order, outbound, shipment } from '../../wholesale/kinds'
import { circulation, joined, saleMethods } from '../../wholesale/methods'

export default service(['WholesaleApp'], {
  ...saleMethods(shipment, {
    lines: 'saleDnDtls',
    query: 'GetSaleDnDtlList',
    bySku: 'GetSaleDnDtlListBySkuIds',
    id: 'dnId',
    sources: ['saleSoIds', 'saleSoDtlIds'],
  }),
  ...candidates(shipment),
  Circulation: circulation(outbound),
  GetJoinSaleSo: joined(shipment, order),
  GetJoinInvDo: joined(shipment, outbound),
})
