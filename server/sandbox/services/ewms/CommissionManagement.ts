import {
  commissionOfPeriod,
  commissionOverTime,
  teamCommission,
  records,
  totals,
  withdraw,
  withdrawals,
} from '../../guider/commissions'
import { mustManage } from '../../guider/grades'
import { service } from '../../service'

export default service(['guider'], {
  SearchTotalDataOfCommission: totals,
  SearchCommissionByDate: commissionOfPeriod,
  SearchCommissionCourse: commissionOverTime,
  RecordExpendDtlCommission: records,
  SearchCommissionWithdrawDtlByEm: withdrawals,
  ApplyCommissionWithdraw: withdraw,
  SearchTeamCommission(request) {
    mustManage(request)
    return teamCommission(request)
  },
})
