import type { Filter } from '@/lists'
import { currentBuyer, planList, planQuery, type DesignTask, type PlanList, type PlanQuery } from '@/styleSelection'

export interface TaskQuery extends PlanQuery {
  buyerEnabled: boolean
}
const arranged = { buyerEnabled: true }
const own = () => ({ buyerId: [currentBuyer().id] })

/** Tasks without a buyer, and those with one: the user's own first. */
export function taskList(filters: Filter<PlanQuery>[]) {
  const tasks: PlanList<TaskQuery, DesignTask> = planList('ProductTask/GetTaskList', {
    query: () => ({ ...planQuery(), buyerEnabled: false }),
    tabOf: ({ buyerEnabled, buyerId }) => (buyerEnabled ? (buyerId?.length ? 2 : 1) : 0),
    filters: filters as Filter<TaskQuery>[],
    tabs: [
      {
        text: ['notArranged', '未安排'],
        fields: { buyerEnabled: false, buyerId: [] },
        count: () => tasks.counts[0] ?? 0,
      },
      {
        text: ['arranged', '已安排'],
        fields: arranged,
        count: () => tasks.counts[1] ?? 0,
        parts: [
          { text: ['myTasks', '我的任务'], fields: own() },
          { text: ['allTasks', '全部任务'], fields: {} },
        ],
      },
    ],
    empty: ['noTasks', '没有任务'],
  })
  /** What the tabs say, but for the list that is open: its own rows count it. The user's own tasks are only some of theirs. */
  const countBeside = async (tab: number, isOwn: boolean) => {
    await Promise.all([
      tab !== 0 && tasks.count(0, { ...planQuery(), buyerEnabled: false }),
      (tab === 0 || isOwn) && tasks.count(1, { ...planQuery(), ...arranged }),
    ])
  }
  return { ...tasks, countBeside }
}
