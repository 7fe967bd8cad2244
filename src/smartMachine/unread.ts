import { ref } from 'vue'
import { call, session } from '@/api'
import { kept } from '@/store'

/** The fields that all questions about the messages of a house have in common. */
export const messageQuery = (ouId: number) => ({
  groupId: session.user.value?.groupId,
  userId: kept.userId.get(),
  ouId,
  billTypeId: 2,
  isSetCach: 1,
  sysId: 15,
})

/** How many messages nobody has opened yet. It stays as it was when nobody answers. */
export function useUnread() {
  const unread = ref(0)
  let asked = 0
  const load = (ouId: number) => {
    asked = ouId
    return call
      .get<{ unreadCount: number }>('messagePort', 'MsgBillconfig/GetBillMsgPageList', messageQuery(ouId), {
        quiet: true,
      })
      .then(
        (found) => void (asked === ouId && (unread.value = found.unreadCount || 0)),
        (error) => console.warn('messages:', error),
      )
  }
  return { unread, load }
}
