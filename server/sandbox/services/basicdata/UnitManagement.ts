import { units } from '../../masterData/units'
import { service } from '../../service'

export default service({ GetUnitDropDownList: () => units })
