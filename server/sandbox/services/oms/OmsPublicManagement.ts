import { stocksFor } from '../../rooms/parcels'
import { roomService } from '../../rooms/staff'

export default roomService({
  GetCloudStockListByTransCode: ({ input, world }) => stocksFor(world, input.transCode),
})
