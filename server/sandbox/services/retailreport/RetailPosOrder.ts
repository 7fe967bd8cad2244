import { bills, billTotals } from '../../book/bills'
import { service } from '../../service'

export default service({ QueryOnDuty: bills, QueryOnDutyTotal: billTotals })
