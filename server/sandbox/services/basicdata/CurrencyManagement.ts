import { service } from '../../service'
import { currencies } from '../../till/tills'

export default service({ GetCurrencyByOu: () => currencies[0] })
