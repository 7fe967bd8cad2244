import { waitingMinutes } from '../../smartMachine/robotSteps'
import { machineService } from '../../smartMachine/staff'

export default machineService({
  GetByOuId: ({ input }) => ({
    ouId: Number(input.ouId),
    isAppEnablePassword: Number(input.ouId) === 71,
    taskTimeoutMinutes: waitingMinutes,
  }),
})
