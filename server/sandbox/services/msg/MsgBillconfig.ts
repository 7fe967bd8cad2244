import { list, one } from '../../messages'
import { findNotice, isNotice, listNotices, markAllRead, markRead, roomSystem } from '../../rooms/notices'
import { service } from '../../service'

export default service({
  GetBillMsgPageList: (request) => (Number(request.input.sysId) === roomSystem ? listNotices(request) : list(request)),
  GetMsgInfo: (request) => (isNotice(request.input.id) ? findNotice(request) : one(request)),
  SetMoreMsgBillInfoStatus: markRead,
  SetAllMsgStatus: markAllRead,
})
