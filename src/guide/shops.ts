import { call } from '@/api'
import { stored } from '@/platform'
import { mall } from './mall'
import { guide } from './session'

/** One of the guide's shops in the online mall. */
export interface GuideShop {
  shop_id: string
  shop_name: string
  shop_code: string
}
/** The one whose goods, activities and figures she looks at, until she chooses another. */
export const selectShop = stored<GuideShop>('selectShop', { in: 'local', until: 'signOut' })

/** Her shops, the chosen one first known by `selectShop`; until then it is the first. */
export async function employeeShops(): Promise<GuideShop[]> {
  const { storeCode: store_id, userId: userid } = guide.record
  const { employeeShops: shops } = await mall<{ employeeShops: GuideShop[] | null }>('getEmployeeInfo', { store_id, userid }, { act: 'new_index', method: 'GET' })
  return shops ?? []
}
export const chosenShop = (shops: GuideShop[]) => shops.find(({ shop_code }) => shop_code === selectShop.get()?.shop_code) ?? shops[0]

/** A shop that she works for, as her service knows it. */
export interface WorkShop {
  shopId: number
  shopId_ShopName: string
  shopId_ShopCode?: string
}
export const workShops = async () => (await call.get<WorkShop[] | null>('wx', 'GuiderV2Login/GetShops')) ?? []
