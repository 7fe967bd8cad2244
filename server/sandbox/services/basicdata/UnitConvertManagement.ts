import { conversionsOf } from '../../masterData/units'
import { service } from '../../service'

export default service({ GetDetail: ({ input }) => conversionsOf(input.unitId) })
