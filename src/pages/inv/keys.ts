import type { ModuleNode } from '@/components/moduleTree'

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

declare module '@/platform/storage' {
  interface StorageKeys {
    /** The menus as the home built them, for the pages that browse and edit them. */
    allFunc: MenuGroup[]
    /** The favourites have changed: the home builds its menus again. */
    isIndexLoad: boolean
  }
}
