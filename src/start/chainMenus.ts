import { chain } from '@/chain'
import { sharedAnswer } from './sharedAnswer'

/** A menu that the chain offers beside the ERP's own. */
export interface ChainMenu {
  id: number
  name: string
  moduleCode: string
  /** Hidden when false. */
  status: boolean
  /** The page or report that the entry opens. */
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

/** The chain's menus for this user, including those that are hidden now. */
export const loadChainMenus = sharedAnswer(async (timeout: number = 15_000) => {
  const options = { lastKnown: true, quiet: true, timeout }
  const { data } = await chain('owner').get<MenuCategory[] | null>('/home/menu/category/list', { isApp: true }, options)
  return data ?? []
})

export const isOffered = ({ status, menus }: MenuCategory) => status && !!menus?.some((menu) => menu.status)
