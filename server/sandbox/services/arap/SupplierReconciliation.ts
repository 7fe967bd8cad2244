import { reconciliation } from '../../bills/purchase/inquiries'
import { service } from '../../service'

export default service(['supplyChainApp'], { GetListByApp: reconciliation })
