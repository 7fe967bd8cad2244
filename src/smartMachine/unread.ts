import { ref } from 'vue'
import { call, session } from '@/api'
import { kept } from '@/store'

/** The fields that all requests for the messages of a house have in common. */
export const messageQuery = (ouId: number) => ({
  groupId: session.user.value?.groupId,
  userId: kept.userId.get(),
  ouId,
  billTypeId: 2,
  isSetCach: 1,
  sysId: 15,
})

/** The number of messages that nobody has opened yet. If a request fails, the last number stays. */
export function useUnread() {
  const unreadCount = ref(0)
  let requestedOuId = 0
  const load = (ouId: number) => {
    requestedOuId = ouId
    return call
      .get<{ unreadCount: number }>('messagePort', 'MsgBillconfig/GetBillMsgPageList', messageQuery(ouId), {
        quiet: true,
      })
      .then(
        (found) => void (requestedOuId === ouId && (unreadCount.value = found.unreadCount || 0)),
        (error) => console.warn('messages:', error),
      )
  }
  return { unreadCount, load }
}
