import { stocksFor } from '../../smartMachine/parcels'
import { machineService } from '../../smartMachine/staff'

export default machineService({
  GetCloudStockListByTransCode: ({ input, world }) => stocksFor(world, input.transCode),
})
