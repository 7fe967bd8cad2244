import { redemptions } from '../../memberSystem/redemptions'
import { service } from '../../service'

export default service({ GetIntegralExchangeRecorde: redemptions })
