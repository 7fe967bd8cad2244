import { conversionsOf } from '../../masterData/units'
import { service } from '../../service'

export default service(['APP-BasicData'], { GetDetail: ({ input }) => conversionsOf(input.unitId) })
