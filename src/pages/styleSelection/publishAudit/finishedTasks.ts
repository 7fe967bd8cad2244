import type { Filter } from '@/lists'
import { planList, planQuery, type PlanList, type PlanQuery, type SkcTask, type TaskStyle } from '@/styleSelection'

interface FinishedQuery extends PlanQuery {
  IsFinish: 1
}
/** One that is published and that nobody has audited yet. */
export const isWaiting = ({ isPassed, isPublished }: TaskStyle) => !isPassed && isPublished !== false

/** The finished tasks of all buyers, with their styles. */
export function finishedTasks(filters: Filter<PlanQuery>[]) {
  const tasks: PlanList<FinishedQuery, SkcTask> = planList('ProductTask/GetSKCList', {
    query: (): FinishedQuery => ({ ...planQuery(), IsFinish: 1 }),
    tabOf: () => 0,
    filters: filters as Filter<FinishedQuery>[],
    empty: ['noFinishedTasks', '没有已完成的任务'],
  })
  return tasks.kind
}
