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
/** The shop whose goods, activities and figures are shown, until the guide chooses another one. */
export const selectShop = stored<GuideShop>('selectShop', { in: 'local', until: 'signOut' })

/** The guide's shops in the mall, and the code of the chosen one, or of the first. */
export async function employeeShops(): Promise<{ shops: GuideShop[]; code: string }> {
  const { storeCode: store_id, userId: userid } = guide.record
  const { employeeShops: found } = await mall<{ employeeShops: GuideShop[] | null }>(
    'getEmployeeInfo',
    { store_id, userid },
    { act: 'new_index', method: 'GET' },
  )
  const shops = found ?? []
  const chosen = shops.find(({ shop_code }) => shop_code === selectShop.get()?.shop_code)
  // The guide's record may name a shop that the mall doesn't have.
  return { shops, code: (chosen ?? shops[0])?.shop_code ?? firstShopCode() }
}
export const firstShopCode = () => guide.record.shopCodes?.split(',')[0] ?? ''

/** A shop of the guide, as the guide service describes it. */
export interface WorkShop {
  shopId: number
  shopId_ShopName: string
  shopId_ShopCode?: string
}
export const workShops = async () => (await call.get<WorkShop[] | null>('wx', 'GuiderV2Login/GetShops')) ?? []
