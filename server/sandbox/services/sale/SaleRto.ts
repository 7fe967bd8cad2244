import { service } from '../../service'
import { candidates } from '../../wholesale/candidates'
import { inbound, order, saleReturn } from '../../wholesale/kinds'
import { circulation, joined, saleMethods } from '../../wholesale/methods'

export default service(['WholesaleApp'], {
  ...saleMethods(saleReturn, {
    lines: 'saleRtoDtls',
    query: 'GetSaleRtoDtlList',
    bySku: 'GetSaleRtoDtlListBySkuIds',
    id: 'rtoId',
    sources: ['saleSoIds', 'saleSoDtlIds'],
  }),
  ...candidates(saleReturn),
  Circulation: circulation(inbound),
  CirculationSaleRto: circulation(saleReturn, (input) => input.saleSoId),
  GetSaleRtoBySbill: joined(order, saleReturn),
  GetJoinSaleSo: joined(saleReturn, order),
  GetJoinInvRtoInbound: joined(saleReturn, inbound),
})
