import type { DesignTask } from '@/design'
import { stored } from '@/platform'

/** The tasks that were ticked on the square. */
export const tasksToAssign = stored<DesignTask[]>('tasksToAssign', { in: 'session', until: 'signOut' })
