import { flow, mine, ranks } from '../../guide/commissions'
import { service } from '../../service'

export default service({ GetMyCommission: mine, GetCommissionTypeRank: ranks, GetMyCommissionFlowing: flow })
