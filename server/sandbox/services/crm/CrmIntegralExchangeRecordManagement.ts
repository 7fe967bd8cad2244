import { redemptions } from '../../memberSystem/redemptions'
import { service } from '../../service'

export default service(['Report'], { GetIntegralExchangeRecorde: redemptions })
