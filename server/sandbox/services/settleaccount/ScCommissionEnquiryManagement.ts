import { commissionCalls, commissionRanks } from '../../finance/analysis'
import { flow, myCommission, ranks } from '../../guider/commissions'
import { service } from '../../service'

export default service(['APPFinance', 'guider'], {
  GetMyCommission: myCommission,
  GetMyCommissionFlowing: flow,
  ...commissionCalls,
  // Guides see the commissions of their shops, the office those of all shops.
  GetCommissionTypeRank: (request) =>
    (request.input.routeName === 'commissionanalysis' ? commissionRanks : ranks)(request),
})
