import { robots } from '../../rooms/robots'
import { roomService } from '../../rooms/staff'

export default roomService({
  GetCabinDoorTypeList: ({ input, world }) =>
    robots(world)
      .filter(({ ouId }) => ouId === Number(input.ouId))
      .map(({ doorNum }) => ({ doorNum })),
})
