import { call } from '@/api'
import { BlockedError } from '@/components'
import { missingShopIn } from '@/lists'
import { useScope } from '@/store'

export interface ShopRow {
  id: number
  shopCode?: string
  shopName: string
}

/** The query for the shops of an organisation: customers' users only get those of their customer. */
const shopQuestion = (ouId: number) => ({
  routeName: 'singleStoreDaySales',
  ouIdList: [ouId],
  customerSupplierId: useScope().isCustomer ? useScope().fields.CustomersupplierId : 0,
  SearchKey: '',
  shopTypeid: 0,
  opAreaIds: [],
  SkipCount: 0,
  MaxResultCount: 9999,
  status: -1,
})

/** The shops whose parameters the user can see and change. Store users only have their own shop. */
export async function ownShops(ouId: number): Promise<ShopRow[]> {
  const { isStore, shop } = useScope()
  const missing = missingShopIn(useScope())
  if (missing) throw new BlockedError(missing)
  if (isStore) return shop ? [{ id: shop.id, shopName: shop.name }] : []
  return (
    (await call.post<{ items: ShopRow[] | null }>('basicPort', 'ShopManagement/GetAllForSelect', shopQuestion(ouId)))
      .items ?? []
  )
}
