import { service } from '../../service'

export default service({ GetPosSoldoutProductInvQty: () => [], GetPosSoldoutSkuInvQty: () => [], ClosingBusiness: () => true })
