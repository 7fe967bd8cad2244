import { stored } from '@/platform'
import type { CommonFunction } from './keys'
import type { SystemConfig } from './menu'
import type { SubApp } from './subApps'

// The functions that the user may open, for a start without a network.
const ofUser = { in: 'local', until: 'signOut' } as const

export const limitApply = stored<SubApp[] | SystemConfig[]>('limitApply', ofUser)
export const menuTreeList = stored<SubApp[]>('menuTreeList', ofUser)
export const commonlyFuncList = stored<CommonFunction[]>('commonlyFuncList', ofUser)
/** The menu module that was opened last. */
export const moduleId = stored<number>('moduleId', ofUser)
