import { stored } from '@/platform'
import type { CommonFunction } from './keys'
import type { SystemConfig } from './menu'
import type { SubApp } from './subApps'

// What the launcher knows about the user. The whole system has agreed on these names. Except for `commonlyFuncList`,
// the values are only written here.
const ofUser = { in: 'local', until: 'signOut' } as const

export const limitApply = stored<SubApp[] | SystemConfig[]>('limitApply', ofUser)
export const menuTreeList = stored<SubApp[]>('menuTreeList', ofUser)
/** Shown at a start without a network. */
export const commonlyFuncList = stored<CommonFunction[]>('commonlyFuncList', ofUser)
/** The menu module that was opened last. */
export const moduleId = stored<number>('moduleId', ofUser)
