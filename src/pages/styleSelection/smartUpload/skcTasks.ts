import type { Filter } from '@/lists'
import { currentBuyer, planList, planQuery, type PlanQuery, type SkcTask } from '@/styleSelection'

export interface SkcQuery extends PlanQuery {
  IsFinish: 0 | 1
}

/** The user's own tasks, with the styles that have come in for them. */
export const skcTasks = (filters: Filter<PlanQuery>[]) =>
  planList<SkcQuery, SkcTask>('ProductTask/GetSKCList', {
    query: () => ({ ...planQuery(), buyerId: [currentBuyer().id], IsFinish: 0 }),
    tabOf: ({ IsFinish }) => Number(IsFinish),
    filters: filters as Filter<SkcQuery>[],
    tabs: [
      { text: ['unfinished', '未完成'], fields: { IsFinish: 0 } },
      { text: ['finished', '已完成'], fields: { IsFinish: 1 } },
    ],
    empty: ['noTasks', '没有任务'],
  })
