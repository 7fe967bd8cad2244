import { call } from '@/api'
import { jumpToPage, useAsked } from '@/components'
import type { Message } from '@/messages'
import { usePage } from '@/platform'

const ask = (id: unknown, options?: { quiet: boolean }) =>
  call.get<Message | null>('messagePort', 'MsgBillconfig/GetMsgInfo', { id }, options)

/** Opens the bill of a to-do at once. Its message counts as read by being asked for. */
export function openBill(toDo: Message) {
  ask(toDo.id, { quiet: true }).catch(console.error)
  jumpToPage(toDo.billName, { item: toDo })
}

/** The message that the page was opened for, and the way to its bill. */
export function useMessage() {
  const { query } = usePage()
  const id = query.text('id')
  /** The message; null when it is gone. */
  const { found: message, failed, load } = useAsked(async () => (id ? ask(id) : null))

  return {
    message,
    failed,
    load,
    open: (billType = '') => message.value && jumpToPage(billType, { item: message.value }),
  }
}
