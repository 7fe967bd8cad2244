import { units } from '../../masterData/units'
import { Plain, service } from '../../service'

export default service('everybody', {
  GetUnitDropDownList: () => units,
  /** Groups of units, below a group of their own. */
  GetUnitTree: () => new Plain([{ unitGroup: [{ unitGroup: units }] }]),
})
