import { service } from '../../service'

/** No counter of the demo shops takes food orders. */
export default service({ GetOneProductProperty: () => [], GetCounterFoodInfo: () => null })
