import { commissionCalls, commissionRanks } from '../../finance/analysis'
import { flow, mine, ranks } from '../../guider/commissions'
import { service } from '../../service'

export default service(['APPFinance', 'guider'], {
  GetMyCommission: mine,
  GetMyCommissionFlowing: flow,
  ...commissionCalls,
  // Guides see those of their shops, the office all.
  GetCommissionTypeRank: (request) =>
    (request.input.routeName === 'commissionanalysis' ? commissionRanks : ranks)(request),
})
