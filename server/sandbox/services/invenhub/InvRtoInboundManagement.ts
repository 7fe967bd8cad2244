import { service } from '../../service'
import { inbound, saleReturn } from '../../wholesale/kinds'
import { joined, saleMethods } from '../../wholesale/methods'

export default service({
  ...saleMethods(inbound, {
    lines: 'invRtoInboundDtls', query: 'GetSaleDnDtlList', bySku: 'GetInvRtoInboundDtlListBySkuIds', id: 'rtoId', sources: ['saleRtoIds', 'saleRtoDtlIds'],
  }),
  GetSaleExWarehouseOrder: joined(inbound, saleReturn),
})
