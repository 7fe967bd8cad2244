import { supplierStock } from '../../bills/purchase/inquiries'
import { service } from '../../service'

export default service(['supplyChainApp'], { InvSaleQuery: supplierStock })
