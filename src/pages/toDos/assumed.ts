import { call } from '@/api'
import type { Message } from '@/messages'

/**
 * Loads a message, which marks it as read. We assume that a to-do still counts as waiting until somebody has decided
 * about it. Otherwise it would disappear from 未读, and from the number on the first page, as soon as somebody has opened
 * it.
 */
export const askMessage = (id: unknown, options?: { quiet: boolean }) =>
  call.get<Message | null>('messagePort', 'MsgBillconfig/GetMsgInfo', { id }, options)
