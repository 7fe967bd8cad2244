import { list, one } from '../../messages'
import { service } from '../../service'
import { findNotice, isNotice, listNotices, machineSystem, markRead } from '../../smartMachine/notices'
import { forStaff } from '../../smartMachine/staff'

export default service('everybody', {
  GetBillMsgPageList: (request) =>
    Number(request.input.sysId) === machineSystem ? forStaff(listNotices)(request) : list(request),
  GetMsgInfo: (request) => (isNotice(request.input.id) ? forStaff(findNotice)(request) : one(request)),
  SetMoreMsgBillInfoStatus: markRead,
})
