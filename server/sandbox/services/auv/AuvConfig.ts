import { waitingMinutes } from '../../rooms/robots'
import { roomService } from '../../rooms/staff'

export default roomService({
  GetByOuId: ({ input }) => ({
    ouId: Number(input.ouId),
    isAppEnablePassword: Number(input.ouId) === 71,
    taskTimeoutMinutes: waitingMinutes,
  }),
})
