import { stored } from '@/platform'
import { ask, planQuery } from './lists'
import type { DesignTask } from './records'

/** The tasks that were ticked on the square. */
export const tasksToAssign = stored<DesignTask[]>('tasksToAssign', { in: 'session', until: 'signOut' })

/** Whether the tasks have this buyer now; without one, whether nobody has them. */
export async function areWith(tasks: DesignTask[], buyerId?: number) {
  const { data } = await ask<DesignTask>('ProductTask/GetTaskList', {
    ...planQuery(),
    buyerEnabled: buyerId !== undefined,
    buyerId: buyerId === undefined ? [] : [buyerId],
  })
  return tasks.every(({ id }) => data?.some((task) => task.id === id))
}
