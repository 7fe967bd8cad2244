import { stocksFor } from '../../rooms/parcels'
import { service } from '../../service'

export default service({ GetCloudStockListByTransCode: ({ input, world }) => stocksFor(world, input.transCode) })
