import { monthOverview } from '../../guider/figures'
import { service } from '../../service'

export default service(['guider'], { MonthOverview: monthOverview })
