import type { Filter } from '@/lists'
import { planList, planQuery, type PlanQuery, type SkcTask, type TaskStyle } from '@/styleSelection'

interface FinishedQuery extends PlanQuery {
  IsFinish: 1
}
/** Whether a style is published, and nobody has audited it yet. */
export const isWaiting = ({ isPassed, isPublished }: TaskStyle) => !isPassed && isPublished !== false

/** The finished tasks of all buyers, with their styles. */
export const finishedTasks = (filters: Filter<PlanQuery>[]) =>
  planList<FinishedQuery, SkcTask>('ProductTask/GetSKCList', {
    query: () => ({ ...planQuery(), IsFinish: 1 }),
    tabOf: () => 0,
    filters: filters as Filter<FinishedQuery>[],
    empty: ['noFinishedTasks', '没有已完成的任务'],
  })
