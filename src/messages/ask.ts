import { call, session } from '@/api'
import { kept } from '@/store'

export interface Message {
  id: number
  /** The type of its bill, or its title. */
  billName: string
  /** The type of the bill that a warning is about. */
  jumpPath?: string
  billNo?: string | number
  ouId?: number
  auditBillCode?: string
  senderName?: string
  senderOuName?: string
  sendTime?: string
  receiveTime?: string
  /** HTML. */
  msgContent?: string
}

interface Found {
  items?: Message[]
  totalCount: number
  unreadCount: number
  warningCount: number
  noticeCount: number
}

/**
 * Loads the user's messages. Each answer also has the number of unread ones of every kind. That `dateType` 2 means all days is
 * assumed: if it means the last seven, a bill that waits longer is in no list.
 */
export const askMessages = (query: object, options?: { quiet?: boolean; signal?: AbortSignal }) =>
  call.get<Found>(
    'messagePort',
    'MsgBillconfig/GetBillMsgPageList',
    {
      groupId: session.user.value?.groupId,
      ouId: kept.ouId.get(),
      userId: kept.userId.get(),
      isSetCach: 1,
      dateType: 2,
      ...query,
    },
    options,
  )
