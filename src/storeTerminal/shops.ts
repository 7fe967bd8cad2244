import { call, findRow } from '@/api'
import { orNothing } from '@/changes'
import { kept, useScope, type Scope } from '@/store'
import type { SelectRequest } from '@/select'

/** A delivery address. The areas are stored by their names. */
export interface Consignee {
  propMatReqId: number
  consignee: string
  consigneePhone: string
  adAreaLevel1: string
  adAreaLevel2: string
  adAreaLevel3: string
  completeAddress: string
}
export const consigneeFields = [
  'consignee',
  'consigneePhone',
  'adAreaLevel1',
  'adAreaLevel2',
  'adAreaLevel3',
  'completeAddress',
] as const
export const noConsignee = (): Consignee => ({
  propMatReqId: 0,
  consignee: '',
  consigneePhone: '',
  adAreaLevel1: '',
  adAreaLevel2: '',
  adAreaLevel3: '',
  completeAddress: '',
})

interface ShopRecord {
  shopCode?: string
  manager?: string
  phone?: string
  mobile?: string
  shopAddress?: string
  adAreaIdFullName?: string
  customerSupplierName?: string
  customerSupplierId?: number
}

export interface Customer {
  contactName?: string
  taxComputationMode?: number
}
export const getCustomer = async (id: number) =>
  (
    await call.get<{ contact_MainTable?: Customer } | null>('basicPort', 'ContactCustomerManagement/GetContactDetail', {
      id,
    })
  )?.contact_MainTable ?? {}

const texts = Object.fromEntries(
  'shopTypeid filter shopName status ouName adAreaName opAreaFullName shopWorkPropertyValue sorting Sorting'
    .split(' ')
    .map((name) => [name, '']),
)

/** The delivery address and the paying customer of a shop; undefined when its code is unknown. */
export async function shopDetails(shopCode: string, RouteName: string) {
  if (!shopCode) return undefined
  const fetchShops = (MaxResultCount: number) =>
    call.post<{ items: ShopRecord[] }>('basicPort', 'ShopManagement/GetAllShops', {
      ...texts,
      ouIds: [],
      adAreaIds: [],
      opAreaId: [],
      shopWorkPropertyid: [],
      shopCode,
      RouteName,
      SkipCount: 0,
      MaxResultCount,
    })
  const shop = await findRow(fetchShops, 25, 'shopCode', shopCode)
  if (!shop) return undefined
  const [adAreaLevel1 = '', adAreaLevel2 = '', adAreaLevel3 = ''] = shop.adAreaIdFullName?.split('>') ?? []
  const customerId = Number(shop.customerSupplierId) || 0
  const customerName =
    (customerId && (await orNothing(getCustomer(customerId)))?.contactName) || shop.customerSupplierName || ''
  const reqConsignee: Consignee = {
    propMatReqId: 0,
    consignee: shop.manager ?? '',
    consigneePhone: shop.phone || shop.mobile || '',
    adAreaLevel1,
    adAreaLevel2,
    adAreaLevel3,
    completeAddress: shop.shopAddress ?? '',
  }
  return { customerId, customerName, reqConsignee }
}

/** The customer for whom the user works; 0 for everybody else. */
export const ownCustomer = () => (useScope().isCustomer ? (kept.ContactDetail.get()?.id ?? 0) : 0)

/**
 * The customers whose balances a user may see: the user's own, or in the office everybody's. A shop without a customer sees
 * none.
 */
export function customerRestriction({ isStore, isCustomer, fields }: Scope) {
  if (!isStore && !isCustomer) return []
  return [Number(fields.CustomersupplierId) || -1]
}

/** Offers the open shops for which the user may create requests. */
export const shopRequest = (key: string, routeName: string, ouId: number | '', title: string): SelectRequest => ({
  key,
  control: 'shop',
  title,
  params: {
    routeName,
    ouId,
    SearchKey: '',
    customerSupplierId: ownCustomer(),
    shopWorkPropertyids: [1, 5],
    ShopTypeid: '',
    operatingStatuss: routeName === 'storeDecorationReqOrder' ? [] : [2],
    status: 1,
  },
})

/**
 * A shop's address with its area in front: the first three levels, or as many as there are. The service stores and
 * returns it in this form.
 */
export function addressOf(areas: string | null | undefined, street?: string | null) {
  const area = areas?.split('>').slice(0, 3).join('') ?? ''
  return street?.startsWith(area) ? street : area + (street ?? '')
}
