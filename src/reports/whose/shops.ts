import { allRows, call, ServerError, useTexts, type PageAnswer } from '@/api'
import { chain } from '@/chain'
import type { PageOfRows } from '@/components'
import { asker } from './asker'
import type { ReportPlace } from './criteria'
import { ownShops, type ReportShop } from './ownShops'

/** Where a report finds the shops of an organisation. */
export interface ShopList {
  /** The ERP's name for the report, which also decides the rights. */
  routeName?: string
  /** The data warehouse that lists the shops, if it isn't the ERP. It doesn't know customers, so their shops are listed by the ERP. */
  fromWarehouse?: 'warehouse' | 'tenantsWarehouse'
}

/** The number of shops that are requested at once. */
const pageSize = 100

export const shopQuestion = (ouId: number, { routeName }: ShopList) => ({
  ...(routeName !== undefined && { routeName }),
  ouIdList: [ouId],
  customerSupplierId: asker().isCustomer ? asker().customerId : 0,
  SearchKey: '',
  shopTypeid: 0,
  opAreaIds: [],
  SkipCount: 0,
  MaxResultCount: pageSize,
  status: -1,
})

export const usesDataWarehouse = ({ fromWarehouse }: ShopList) => !!fromWarehouse && !asker().isCustomer

export async function shopsOf(ouId: number, list: ShopList, more: object = {}): Promise<PageOfRows<ReportShop>> {
  if (list.fromWarehouse && usesDataWarehouse(list)) {
    const { data } = await chain(list.fromWarehouse).post<{ result: ReportShop[] | null }>('query/ShopIds', {
      OuIds: [ouId],
    })
    return { items: data?.result ?? [], totalCount: 0 }
  }
  const question = { ...shopQuestion(ouId, list), ...more }
  return allRows(pageSize, (part) =>
    call.post<PageAnswer<ReportShop>>('basicPort', 'ShopManagement/GetAllForSelect', { ...question, ...part }),
  )
}

/** All shops of an organisation, or only the one of a store user. */
export async function placeOf(
  { ouId, ouName }: Pick<ReportPlace, 'ouId' | 'ouName'>,
  list: ShopList,
  more?: object,
): Promise<ReportPlace> {
  const { isStore, shop } = asker()
  const { items, totalCount } = isStore
    ? { items: shop ? [{ id: shop.id, shopName: shop.name }] : [], totalCount: 0 }
    : await shopsOf(ouId, list, more)
  return {
    ouId,
    ouName,
    shopIds: items.map(({ id }) => String(id)),
    shopNames: items.map(({ shopName }) => shopName),
    isPart: totalCount > items.length,
  }
}

/** The data warehouse doesn't check rights, so the user's own shops are set here. An empty list might mean everybody's. */
async function allowedShopIds(shopIds: string[]) {
  const { isStore, isCustomer, shop } = asker()
  if (isStore) return shop ? [String(shop.id)] : []
  if (!isCustomer) return shopIds
  const ownIds = new Set((await ownShops()).map(({ id }) => String(id)))
  return shopIds.filter((id) => ownIds.has(id))
}

/** Requests the sales of shops from the data warehouse. */
export async function askDataWarehouse<Answer>(
  service: 'warehouse' | 'tenantsWarehouse',
  path: string,
  question: { ShopIds: string[]; [field: string]: unknown },
  signal?: AbortSignal,
  options?: { mayLackCode?: boolean },
) {
  const ShopIds = await allowedShopIds(question.ShopIds)
  if (!ShopIds.length) throw new ServerError(useTexts('ReportQuery')('Please_select_shop', '请选择店铺'))
  return (await chain(service).post<Answer>(path, { ...question, ShopIds }, { ...options, signal })).data
}
