import type { Translate } from '@/api'
import { refreshSet, useAttempt } from '@/changes'
import { stored } from '@/platform'
import { ask, planQuery } from './lists'
import type { DesignTask } from './records'

/** The tasks that were ticked on the square. */
export const tasksToAssign = stored<DesignTask[]>('tasksToAssign', { in: 'session', until: 'signOut' })

/** Whether the tasks now belong to this buyer. Without a buyer, whether they belong to nobody. */
async function areWith(tasks: DesignTask[], buyerId?: number) {
  const { data } = await ask<DesignTask>('ProductTask/GetTaskList', {
    ...planQuery(),
    buyerEnabled: buyerId !== undefined,
    buyerId: buyerId === undefined ? [] : [buyerId],
  })
  return tasks.every(({ id }) => data?.some((task) => task.id === id))
}

/** Gives tasks to a buyer, or takes them away. A buyer who has them already doesn't get them twice. */
export function useAssignment(t: Translate) {
  const { run } = useAttempt<{ tasks: DesignTask[]; buyerId?: number }, unknown>({
    name: 'designTasks',
    find: async ({ tasks, buyerId }) => ((await areWith(tasks, buyerId)) ? { result: true } : 'missing'),
    refusesTwins: true,
    t,
    texts: { doing: ['saving', '正在保存'] },
  })
  return async (tasks: DesignTask[], buyerId: number | undefined, work: () => Promise<unknown>) => {
    const outcome = await run(() => ({ tasks, buyerId }), work)
    // Refused tasks have been given to somebody else, which the list doesn't show yet.
    refreshSet()
    return !!outcome
  }
}
