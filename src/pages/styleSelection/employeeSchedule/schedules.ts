import type { Filter } from '@/lists'
import { pageAddress } from '@/platform'
import { planList, planQuery, scheduleList, type PlanQuery, type Schedule } from '@/styleSelection'

interface ScheduleQuery extends PlanQuery {
  isFinish: 0 | 1
}

export const schedules = (filters: Filter<PlanQuery>[]) =>
  planList<ScheduleQuery, Schedule>(scheduleList, {
    query: () => ({ ...planQuery(), isFinish: 0 }),
    tabOf: ({ isFinish }) => Number(isFinish),
    idOf: ({ taskId }) => taskId,
    filters: filters as Filter<ScheduleQuery>[],
    tabs: [
      { text: ['running', '进行中'], fields: { isFinish: 0 } },
      { text: ['finished', '已完成'], fields: { isFinish: 1 } },
    ],
    detail: (taskId) => pageAddress('pages/Buyer/employeeScheduleDetail/employeeScheduleDetail', { taskId }),
    opensFirst: false,
    empty: ['noTasks', '没有任务'],
  })
