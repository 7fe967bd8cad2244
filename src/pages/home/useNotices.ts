import { reactive } from 'vue'
import { hasPage } from '@/platform'
import { call, session } from '@/api'
import { kept } from '@/store'
import { noticeArray } from './subApps'

/** To-dos, warnings and notices that wait for the user. */
export function useNotices() {
  const notices = noticeArray.filter((notice) => hasPage(notice.url))
  const counts = reactive({ unreadCount: 0, warningCount: 0, noticeCount: 0 })

  async function loadMsgCount(billTypeIds = [3, 2, 4, 1]) {
    if (!notices.length) return
    const query = {
      groupId: session.user.value?.groupId, ouId: kept.ouId.get(), userId: kept.userId.get(),
      IsTotal: true, isSetCach: 1, status: 1, dateType: 2, skipCount: 0, maxResultCount: 10,
    }
    try {
      const [first] = await Promise.all(
        billTypeIds.map((billTypeId) =>
          call.get<typeof counts>('messagePort', 'MsgBillconfig/GetBillMsgPageList', { ...query, billTypeId }, { quiet: true }),
        ),
      )
      // Each answer counts all kinds; the first one is shown.
      const { unreadCount, warningCount, noticeCount } = first
      Object.assign(counts, { unreadCount, warningCount, noticeCount })
    } catch (error) {
      console.error('message counts', error)
    }
  }
  return { notices, counts, loadMsgCount }
}
