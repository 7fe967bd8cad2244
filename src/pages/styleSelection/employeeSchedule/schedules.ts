import type { Filter } from '@/lists'
import { pageAddress } from '@/platform'
import { planList, planQuery, scheduleList, type PlanList, type PlanQuery, type Schedule } from '@/styleSelection'

interface ScheduleQuery extends PlanQuery {
  isFinish: 0 | 1
}

export function schedules(filters: Filter<PlanQuery>[]) {
  const rows: PlanList<ScheduleQuery, Schedule> = planList(scheduleList, {
    query: (): ScheduleQuery => ({ ...planQuery(), isFinish: 0 }),
    tabOf: ({ isFinish }) => Number(isFinish),
    idOf: ({ taskId }) => taskId,
    filters: filters as Filter<ScheduleQuery>[],
    tabs: [
      { text: ['running', '进行中'], fields: { isFinish: 0 }, count: () => rows.counts[0] ?? 0 },
      { text: ['finished', '已完成'], fields: { isFinish: 1 }, count: () => rows.counts[1] ?? 0 },
    ],
    detail: (taskId) => pageAddress('pages/Buyer/employeeScheduleDetail/employeeScheduleDetail', { taskId }),
    opensFirst: false,
    empty: ['noTasks', '没有任务'],
  })
  return { kind: rows.kind, countFinished: () => rows.count(1, { ...planQuery(), isFinish: 1 }) }
}
