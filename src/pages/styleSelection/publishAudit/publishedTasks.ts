import type { Filter } from '@/lists'
import { planList, planQuery, type PlanQuery, type SkcTask, type TaskStyle } from '@/styleSelection'

interface PublishedQuery extends PlanQuery {
  IsFinish: 0 | 1
}
/** Whether a style is published, and nobody has audited it yet. */
export const isWaiting = ({ isPassed, isPublished }: TaskStyle) => !isPassed && isPublished !== false

/** The tasks of all buyers, with their styles. One whose last day is over may stay below its plan: what it has is audited, too. */
export const publishedTasks = (filters: Filter<PlanQuery>[]) =>
  planList<PublishedQuery, SkcTask>('ProductTask/GetSKCList', {
    query: () => ({ ...planQuery(), IsFinish: 1 }),
    tabOf: ({ IsFinish }) => (Number(IsFinish) ? 0 : 1),
    filters: filters as Filter<PublishedQuery>[],
    tabs: [
      { text: ['finished', '已完成'], fields: { IsFinish: 1 } },
      { text: ['unfinished', '未完成'], fields: { IsFinish: 0 } },
    ],
    empty: ['noTasks', '没有任务'],
  })
