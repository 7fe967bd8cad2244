import { list, one } from '../../messages'
import { findNotice, isNotice, listNotices, markAllRead, markRead, roomSystem } from '../../rooms/notices'
import { forStaff } from '../../rooms/staff'
import { service } from '../../service'

export default service('everybody', {
  GetBillMsgPageList: (request) =>
    Number(request.input.sysId) === roomSystem ? forStaff(listNotices)(request) : list(request),
  GetMsgInfo: (request) => (isNotice(request.input.id) ? forStaff(findNotice)(request) : one(request)),
  SetMoreMsgBillInfoStatus: markRead,
  SetAllMsgStatus: forStaff(markAllRead),
})
