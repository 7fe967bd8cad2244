import { shallowRef } from 'vue'
import { call, ReportedError, showError } from '@/api'
import { jumpToPage } from '@/components'
import type { Message } from '@/messages'
import { usePage } from '@/platform'

/** The message that the page was opened for, and the way to its bill. */
export function useMessage() {
  const { query } = usePage()
  const id = query.text('id')
  const message = shallowRef<Message>()
  /** Why there is none. */
  const missing = shallowRef('')

  async function load() {
    missing.value = ''
    try {
      message.value = (await call.get<Message | null>('messagePort', 'MsgBillconfig/GetMsgInfo', { id })) ?? undefined
      if (!message.value) missing.value = '消息不存在或已被删除'
    } catch (error) {
      if (!(error instanceof ReportedError)) showError(error)
      missing.value = (error as Error).message
    }
  }
  if (id) void load()
  else missing.value = '消息不存在或已被删除'

  return {
    message,
    missing,
    load,
    canRetry: !!id,
    open: (billType = '') => message.value && jumpToPage(billType, { item: message.value }),
  }
}
