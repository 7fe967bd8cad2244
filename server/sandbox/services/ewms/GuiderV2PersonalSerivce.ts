import { monthOverview } from '../../guide/figures'
import { service } from '../../service'

export default service(['guider'], { MonthOverview: monthOverview })
