import { service } from '../../service'
import { candidates } from '../../wholesale/candidates'
import { inbound, saleReturn } from '../../wholesale/kinds'
import { joined, saleMethods } from '../../wholesale/methods'

export default service(['WholesaleApp'], {
  ...saleMethods(inbound, {
    lines: 'invRtoInboundDtls',
    query: 'GetSaleDnDtlList',
    bySku: 'GetInvRtoInboundDtlListBySkuIds',
    id: 'rtoId',
    sources: ['saleRtoIds', 'saleRtoDtlIds'],
  }),
  ...candidates(inbound),
  GetSaleExWarehouseOrder: joined(inbound, saleReturn),
})
