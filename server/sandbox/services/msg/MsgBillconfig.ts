import { service } from '../../service'

export default service({
  GetBillMsgPageList: () => ({ totalCount: 0, items: [], unreadCount: 3, warningCount: 1, noticeCount: 0 }),
})
