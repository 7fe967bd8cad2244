import { inWarehouse, payments, reconciled } from '../../../../../book/warehouse'
import { service } from '../../../../../service'

export default service(['chain', 'Report'], {
  payment: inWarehouse(payments),
  day_sale_reconcile: inWarehouse(reconciled),
})
