import { marginReport } from '../../../../../book/inquiries'
import { inDataEnvelope } from '../../../../../book/dataWarehouse'
import { service } from '../../../../../service'

export default service(['salesMarginOrg'], { saleNew: inDataEnvelope(marginReport) })
