import { call, rowsFrom, type Text } from '@/api'
import type { ListKind } from '@/lists'
import { pageAddress } from '@/platform'
import { messageDays, messageQuery, RoomServiceParams } from '@/smartMachine'

export interface Notice {
  id: number
  billNo: string
  billName: string
  sendTime: string
  msgContent: string
  /** "AppAuvDelivery" is about a robot's order. */
  moduleUrl: string
  businessId: number
  /** 1 unread, 2 read. */
  status: number
}

export const markRead = (messages: Notice[]) =>
  call.post('messagePort', 'MsgBillconfig/SetMoreMsgBillInfoStatus', {
    billNoList: messages.map(({ billNo }) => billNo),
    idList: messages.map(({ id }) => id),
    status: 2,
  })
/** Marks all messages of the house as read that had arrived by `until`. */
export async function markAllRead(until: string) {
  const question = { ...messageQuery(RoomServiceParams.get()?.id ?? 0), skipCount: 0, maxResultCount: 999 }
  const all = rowsFrom<Notice>(await call.get('messagePort', 'MsgBillconfig/GetBillMsgPageList', question))
  const unread = all.filter(({ status, sendTime }) => Number(status) === 1 && sendTime <= until)
  if (unread.length) await markRead(unread)
}

interface Query extends ReturnType<typeof messageQuery> {
  dateType: number
}
export const notices: ListKind<Query, Notice> = {
  texts: 'SmartVendingMachineAPP',
  query: () => ({ ...messageQuery(RoomServiceParams.get()?.id ?? 0), dateType: 0 }),
  ask(body, options) {
    const { dateType, ...rest } = body as Query
    const question = { ...rest, ...(dateType && { dateType }) }
    return call.get('messagePort', 'MsgBillconfig/GetBillMsgPageList', question, options)
  },
  pageFields: ['skipCount', 'maxResultCount'],
  filters: [
    {
      kind: 'choice',
      label: ['ScreeningDate', '筛选日期'],
      field: 'dateType',
      options: messageDays.map(({ value, language, label }) => ({ value, text: [language, label] as Text })),
    },
  ],
  detail: (id) => pageAddress('pages/smartMachine/messageCenter/msgCenterDetail', { id }),
  opensFirst: false,
  empty: ['notData', '暂无数据'],
}
