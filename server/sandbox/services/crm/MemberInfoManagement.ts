import { service } from '../../service'

/** Each organisation has its own member centre. */
export default service({ GetMemberCenterIdByOuIdAsync: ({ input }) => Number(input.ouId) })
