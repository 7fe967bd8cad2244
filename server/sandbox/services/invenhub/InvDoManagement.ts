import { service } from '../../service'
import { candidates } from '../../wholesale/candidates'
import { outbound, shipment } from '../../wholesale/kinds'
import { additionTo, joined, saleMethods } from '../../wholesale/methods'
import { saleShortages } from '../../wholesale/shortages'

export default service(['WholesaleApp', 'ShopTools'], {
  ...saleMethods(outbound, {
    lines: 'invDoDtls',
    query: 'GetSaleDnDtlList',
    bySku: 'GetInvDoDtlListBySkuIds',
    id: 'doId',
    sources: ['saleDnIds', 'saleDnDtlIds'],
  }),
  ...candidates(outbound),
  AddDoDtlByDnDtl: additionTo(outbound, 'dnDtlIds'),
  GetSaleExWarehouseOrder: joined(outbound, shipment),
  /** The goods of a wholesale bill that are not in stock. */
  CheckStock: saleShortages,
})
