import type { Text } from '@/api'

export interface MessageKind {
  name: Text
  /** The message service's number for this kind. The numbers of warnings and notices are assumed. */
  billTypeId: number
  /** The answer's field with the number of unread messages. */
  count: 'unreadCount' | 'warningCount' | 'noticeCount'
  list: string
  /** The chain's own users have another address for the same list. */
  chainList?: string
  detail: string
}

/** In the order in which a first page shows them. */
export const messageKinds = {
  toDo: {
    name: ['Todolist', '待办事项'],
    billTypeId: 3,
    count: 'unreadCount',
    list: '/pages/workTask/agency/agency',
    detail: 'pages/workTask/agencyDetail/agencyDetail',
  },
  warning: {
    name: ['EarlyWarningRemind', '预警提醒'],
    billTypeId: 2,
    count: 'warningCount',
    list: '/pages/workTask/earlyWarning/earlyWarning',
    chainList: '/pages/kivoHome/pages/earlyWarning/earlyWarning',
    detail: 'pages/workTask/earlyWarningDetail/earlyWarningDetail',
  },
  notice: {
    name: ['NewsAnnoun', '消息公告'],
    billTypeId: 4,
    count: 'noticeCount',
    list: '/pages/workTask/notice/notice',
    chainList: '/pages/kivoHome/pages/notice/notice',
    detail: 'pages/workTask/noticeDetail/noticeDetail',
  },
} satisfies Record<string, MessageKind>
