import { call } from '@/api'
import { BlockedError } from '@/components'
import { missingIn } from '@/lists'
import { useScope } from '@/store'

export interface ShopRow {
  id: number
  shopName: string
}

/** What is asked about the shops of an organisation: a customer user has those of his customer. */
const shopQuestion = (ouId: number) => ({
  routeName: 'singleStoreDaySales',
  ouIdList: [ouId],
  customerSupplierId: useScope().isCustomer ? useScope().fields.CustomersupplierId : 0,
  SearchKey: '',
  shopTypeid: 0,
  opAreaIds: [],
  SkipCount: 0,
  MaxResultCount: 1000,
  status: -1,
})

/** Whose parameters the user sees and changes. A store user has his own shop alone. */
export async function ownShops(ouId: number): Promise<ShopRow[]> {
  const { isStore, shop } = useScope()
  const missing = missingIn(useScope())
  if (missing) throw new BlockedError(missing)
  if (isStore) return shop ? [{ id: shop.id, shopName: shop.name }] : []
  return (
    (await call.post<{ items: ShopRow[] | null }>('basicPort', 'ShopManagement/GetAllForSelect', shopQuestion(ouId)))
      .items ?? []
  )
}
