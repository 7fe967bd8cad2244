import { marginReport } from '../../../../../book/inquiries'
import { inWarehouse } from '../../../../../book/warehouse'
import { service } from '../../../../../service'

export default service(['salesMarginOrg'], { saleNew: inWarehouse(marginReport) })
