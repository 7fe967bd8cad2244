import { bills, billTotals } from '../../book/bills'
import { service } from '../../service'

export default service(['Report'], { QueryOnDuty: bills, QueryOnDutyTotal: billTotals })
