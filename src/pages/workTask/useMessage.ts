import { call } from '@/api'
import { jumpToPage, useAsked } from '@/components'
import type { Message } from '@/messages'
import { usePage } from '@/platform'

/** The message that the page was opened for, and the way to its bill. */
export function useMessage() {
  const { query } = usePage()
  const id = query.text('id')
  /** Nothing when it is gone. */
  const {
    found: message,
    failed,
    load,
  } = useAsked(async () => (id ? call.get<Message | null>('messagePort', 'MsgBillconfig/GetMsgInfo', { id }) : null))

  return {
    message,
    failed,
    load,
    open: (billType = '') => message.value && jumpToPage(billType, { item: message.value }),
  }
}
