import { call, type Text } from '@/api'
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

interface Query extends ReturnType<typeof messageQuery> {
  dateType: number
}
export const notices: ListKind<Query, Notice> = {
  texts: 'SmartVendingMachineAPP',
  query: () => ({ ...messageQuery(RoomServiceParams.get()?.id ?? 0), dateType: 0 }),
  ask: (body, options) => call.get('messagePort', 'MsgBillconfig/GetBillMsgPageList', body, options),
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
