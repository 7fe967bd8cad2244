import { call } from '@/api'
import type { Message } from '@/messages'

/**
 * A message, which counts as read from then on. That a to-do goes on waiting until somebody has decided is assumed: otherwise it
 * leaves 未读, and the number on the first page, as soon as somebody has looked at it.
 */
export const askMessage = (id: unknown, options?: { quiet: boolean }) =>
  call.get<Message | null>('messagePort', 'MsgBillconfig/GetMsgInfo', { id }, options)
