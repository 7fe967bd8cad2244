import { call, type Text } from '@/api'
import { nameOf } from '@/guider/customers'
import { taskMembers, type TaskMember } from '@/guider/requests'
import type { Found, ListKind } from '@/lists'
import { pageAddress } from '@/platform'

export interface Task {
  taskId: number
  taskName: string
  date: string
  preTotalNum: number
  actualPredictNum: number
  totalNum: number
  totalRate: number
  successRate: number
}

/** The ways to reach a customer, and the results. The service stores their position in the list, counted from 1. */
export const modes: Text[] = [
  ['244WX', '微信回访'],
  ['244Phone', '电话回访'],
  ['244SMS', '短信回访'],
]
export const results: { text: Text; color: 'red' | 'grey' | 'green' }[] = [
  { text: ['VisitedRefused', '已访拒绝'], color: 'red' },
  { text: ['245NotInterested', '已访不感兴趣'], color: 'grey' },
  { text: ['245Interested', '已访受欢迎'], color: 'green' },
]

/** 0.5 is "50", 0.1234 is "12.34". */
export function rateText(rate: number) {
  const percent = rate * 100
  return Number.isInteger(percent) ? String(percent) : percent.toFixed(2)
}

type TaskQuery = { status?: number | null; taskName: string }
export const tasks: ListKind<TaskQuery, Task> = {
  isOfUser: true,
  pageFields: ['skipCount', 'maxResultCount'],
  query: () => ({ taskName: '' }),
  idOf: ({ taskId }) => taskId,
  search: [{ field: 'taskName', text: ['taskName', '任务名称'] }],
  ask: (body, { signal }) => call.get<Found<Task>>('wx', 'GuiderV2ResturnvisitTask/GetTaskHomes', body, { signal }),
  tabs: [
    { text: ['inProgress', '进行中'], fields: { status: 1 } },
    { text: ['isOver', '已结束'], fields: { status: 2 } },
    { text: ['taskExpired', '已失效'], fields: { status: 3 } },
    // For tasks in any state, the query has no field `status`.
    { text: ['all', '全部'], fields: { status: null } },
  ],
  detail: (id) => `pages/guider/memberReturnVisit/memberReturnVisit?taskId=${id}`,
  opensFirst: false,
  empty: ['notData', '暂无记录'],
}

export const membersOf = (taskId: string): ListKind<{ quickName: string }, TaskMember> => ({
  isOfUser: true,
  texts: 'guider_task',
  pageFields: ['skipCount', 'maxResultCount'],
  query: () => ({ quickName: '' }),
  idOf: ({ recordId }) => recordId,
  search: [{ field: 'quickName', text: ['search2', '搜索'] }],
  ask: (body, options) =>
    taskMembers({ ...(body as { quickName: string; skipCount: number; maxResultCount: number }), taskId }, options),
  detail: (_id, { t }, row) =>
    // Members who haven't been called yet may have no record.
    pageAddress('pages/guider/returnVisitResult/returnVisitResult', {
      id: taskId,
      memberId: row?.memberId,
      recordId: row?.recordId,
      name: row && nameOf(row, t),
    }),
  opensFirst: false,
  empty: ['noTaskMembers', '这个任务没有会员'],
})
