import { service } from '../../service'

/** Each organisation has its own member centre. */
export default service(['MPOS', 'Report', 'APPBI', 'guider'], {
  GetMemberCenterIdByOuIdAsync: ({ input }) => Number(input.ouId),
})
