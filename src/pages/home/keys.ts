import type { SubApp } from './subApps'
import type { SystemConfig } from './menu'
import type { Entry } from '@/components/openEntry'

export interface CommonFunction extends Entry {
  pluginCode: string
  pluginName: string
}

declare module '@/platform/events' {
  interface AppEvents {
    /** Somebody has just signed in, and the launcher is there. */
    signedIn: []
    /** The shop or customer that the user works for was missing, and is there now. */
    workplaceKnown: []
  }
}

declare module '@/platform/storage' {
  interface StorageKeys {
    limitApply: SubApp[] | SystemConfig[]
    menuTreeList: SubApp[]
    commonlyFuncList: CommonFunction[]
    /** The activities whose codes the user may write off. */
    activeType: { name: string; moduleCode: string; type: number }[]
    /** Whether the user may use BI. */
    biFlag: boolean
    /** The menu module that was opened last. */
    moduleId: number
  }
}
