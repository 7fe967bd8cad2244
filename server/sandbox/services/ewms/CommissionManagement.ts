import { byDate, course, ofTeam, records, totals, withdraw, withdrawals } from '../../guider/commissions'
import { mustManage } from '../../guider/grades'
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
