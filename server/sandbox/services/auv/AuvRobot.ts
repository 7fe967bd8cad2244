import { robots } from '../../smartMachine/robotOrders'
import { machineService } from '../../smartMachine/staff'

export default machineService({
  GetCabinDoorTypeList: ({ input, world }) =>
    robots(world)
      .filter(({ ouId }) => ouId === Number(input.ouId))
      .map(({ doorNum }) => ({ doorNum })),
})
