import { inDataEnvelope, payments, reconciled } from '../../../../../book/dataWarehouse'
import { service } from '../../../../../service'

export default service(['chain', 'Report'], {
  payment: inDataEnvelope(payments),
  day_sale_reconcile: inDataEnvelope(reconciled),
})
