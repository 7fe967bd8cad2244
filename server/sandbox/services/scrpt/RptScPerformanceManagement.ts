import { updatedNow } from '../../book/salesByTime'
import { performanceRows, performanceTotals } from '../../book/performance'
import { service } from '../../service'

export default service(['APPBI'], {
  GetAreaShopPerformanceSumTotal: performanceTotals,
  GetAreaShopPerformanceList: performanceRows,
  GetUpdateDateTime: updatedNow,
})
