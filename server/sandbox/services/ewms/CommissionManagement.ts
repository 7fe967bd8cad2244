import { byDate, course, ofTeam, records, totals, withdraw, withdrawals } from '../../guide/commissions'
import { mustManage } from '../../guide/grades'
import { service } from '../../service'

export default service(['guider'], {
  SearchTotalDataOfCommission: totals,
  SearchCommissionByDate: byDate,
  SearchCommissionCourse: course,
  RecordExpendDtlCommission: records,
  SearchCommissionWithdrawDtlByEm: withdrawals,
  ApplyCommissionWithdraw: withdraw,
  SearchTeamCommission(request) {
    mustManage(request)
    return ofTeam(request)
  },
})
