import { waitingMinutes } from '../../rooms/robots'
import { service } from '../../service'

export default service({ GetByOuId: ({ input }) => ({ ouId: Number(input.ouId), isAppEnablePassword: Number(input.ouId) === 71, taskTimeoutMinutes: waitingMinutes }) })
