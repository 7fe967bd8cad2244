import { chain } from '@/chain'

/** A menu that the chain offers beside the ERP's own. */
export interface ChainMenu {
  id: number
  name: string
  moduleCode: string
  /** Not offered without it. */
  status: boolean
  /** What it opens. */
  menuJson: {
    moduleCode: string
    moduleName: string
    finerptUrl?: string
    /** 3: a report. */ isFinerpt?: number
    url?: string
  }
}

export interface MenuCategory {
  id: number
  name: string
  status: boolean
  menus: ChainMenu[] | null
}

let asking: Promise<MenuCategory[]> | undefined

/** The chain's menus for this user, with what isn't offered now. Whoever asks at the same time gets the same answer. */
export const loadChainMenus = (timeout = 15_000) =>
  (asking ??= chain('owner')
    .get<MenuCategory[] | null>('/home/menu/category/list', { isApp: true }, { lastKnown: true, quiet: true, timeout })
    .then(({ data }) => data ?? [])
    .finally(() => (asking = undefined)))

export const isOffered = ({ status, menus }: MenuCategory) => status && !!menus?.some((menu) => menu.status)
