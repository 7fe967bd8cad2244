import type { ModuleNode } from '@/components/moduleTree'
import { stored } from '@/platform'

/** A store-affairs function, with what the user's favourites need of it. */
export interface MenuModule extends ModuleNode {
  url: string
  status?: unknown
  seq?: number
  /** Among the user's common functions. */
  isStart: boolean
}

export interface MenuGroup extends Omit<ModuleNode, 'childNodes'> {
  url: string
  /** 1 applications, 2 inbound, 3 outbound, 4 stock, 5 omni-channel. */
  type: number
  childNodes: MenuModule[]
}

/** The menus as the home built them, for the pages that browse and edit them. */
export const allFunc = stored<MenuGroup[]>('allFunc', { in: 'local', until: 'signOut' })
/** The favourites have changed: the home builds its menus again. */
export const isIndexLoad = stored<boolean>('isIndexLoad', { in: 'session', until: 'signOut' })
