import type { Filter } from '@/lists'
import { currentBuyer, planList, planQuery, type DesignTask, type PlanQuery } from '@/styleSelection'

export interface TaskQuery extends PlanQuery {
  buyerEnabled: boolean
}

/** Tasks without a buyer, and those with one: the user's own first. */
export const taskList = (filters: Filter<PlanQuery>[]) =>
  planList<TaskQuery, DesignTask>('ProductTask/GetTaskList', {
    query: () => ({ ...planQuery(), buyerEnabled: false }),
    // The user's own tasks are only some of those with a buyer, and have no tab of their own.
    tabOf: ({ buyerEnabled, buyerId }) => (buyerEnabled ? (buyerId?.length ? 2 : 1) : 0),
    wider: { buyerId: [] },
    filters: filters as Filter<TaskQuery>[],
    tabs: [
      { text: ['notArranged', '未安排'], fields: { buyerEnabled: false, buyerId: [] } },
      {
        text: ['arranged', '已安排'],
        fields: { buyerEnabled: true },
        parts: [
          { text: ['myTasks', '我的任务'], fields: { buyerId: [currentBuyer().id] } },
          { text: ['allTasks', '全部任务'], fields: {} },
        ],
      },
    ],
    empty: ['noTasks', '没有任务'],
  })
