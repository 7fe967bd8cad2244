import type { Filter } from '@/lists'
import { currentBuyer, planList, planQuery, type PlanList, type PlanQuery, type SkcTask } from '@/styleSelection'

export interface SkcQuery extends PlanQuery {
  IsFinish: 0 | 1
}

/** The user's own tasks, with the styles that have come in for them. */
export function skcTasks(filters: Filter<PlanQuery>[]) {
  const query = (): SkcQuery => ({ ...planQuery(), buyerId: [currentBuyer().id], IsFinish: 0 })
  const tasks: PlanList<SkcQuery, SkcTask> = planList('ProductTask/GetSKCList', {
    query,
    tabOf: ({ IsFinish }) => Number(IsFinish),
    filters: filters as Filter<SkcQuery>[],
    tabs: [
      { text: ['unfinished', '未完成'], fields: { IsFinish: 0 }, count: () => tasks.counts[0] ?? 0 },
      { text: ['finished', '已完成'], fields: { IsFinish: 1 }, count: () => tasks.counts[1] ?? 0 },
    ],
    empty: ['noTasks', '没有任务'],
  })
  /** A task moves to the other tab with its last style. */
  const countBeside = (tab: number) => tasks.count(1 - tab, { ...query(), IsFinish: 1 - tab })
  return { kind: tasks.kind, countBeside }
}
