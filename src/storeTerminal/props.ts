import { call, rowsFrom, type PageAnswer } from '@/api'
import { orNothing } from '@/changes'
import { FLOAT_CALC } from '@/common'
import { kept } from '@/store'
import type { NewLine } from './addLines'
import type { RequestHeader } from './header'
import { described, type RequestLine } from './lines'
import { getCustomer } from './shops'

interface Node {
  id: number
  categoryName?: string
  propertyCode?: string
  childNodes?: Node[] | null
}
/** The first entry below a root: its category, or the property by which it is sorted. */
export const firstChildNode = async (path: string, query: object) =>
  (await call.get<Node[] | null>('basicPort', path, query))?.[0]?.childNodes?.[0]
export const propCategory = () =>
  firstChildNode('CategoryManagement/SearchTree', { CategoryCode: 'DJ', CategoryName: '道具' })

export interface PropertyOption {
  propertyValueName: string
  propertyValueCode: string
}
/** The values that a property can have; nothing without a property. */
export const valuesOf = async (propertyId?: number) =>
  propertyId
    ? rowsFrom(
        await call.get<PageAnswer<PropertyOption>>('basicPort', 'PropertyValueManagement/GetPropertyValueList', {
          propertyId,
        }),
      )
    : []

/** The values that are needed to find props and their prices. */
export interface PropSearch {
  type: 'stPropApplicationForm'
  id: number
  ouId: number
  customerCode?: string
  customerId: number
  customerName: string
  shopId: number
  excludeSkuIds: number[]
  currencyId?: number
  taxComputationMode?: number
  categoryId?: number
  categoryName?: string
  DJcategoryId?: number
  DJcategoryCode?: string
}

/** What a customer's prices depend on. */
async function priceTerms(ouId: number, customerId: number | '') {
  const [currency, customer] = await Promise.all([
    call.get<{ id: number } | null>('basicPort', 'CurrencyManagement/GetCurrencyByOu', { OuId: Number(ouId) }),
    customerId ? getCustomer(customerId) : undefined,
  ])
  return { currencyId: currency?.id, taxComputationMode: customer?.taxComputationMode }
}

/** The terms for the prices of materials. Users who may not see customers still get prices by the currency. */
export const materialTerms = (ouId: number, customerId: number | '') =>
  priceTerms(ouId, customerId).catch(() => priceTerms(ouId, ''))

export async function propSearch(
  { id, ouId, customerCode, customerId, customerName, shopId }: RequestHeader,
  excludeSkuIds: number[],
): Promise<PropSearch> {
  const [category, classProperty, terms] = await Promise.all([
    propCategory(),
    orNothing(firstChildNode('PropertyManagement/SearchTree', { PropertyName: '道具分类', PropertyCode: 'DJFL' })),
    priceTerms(ouId, customerId),
  ])
  return {
    type: 'stPropApplicationForm',
    id,
    ouId,
    customerCode,
    customerId: Number(customerId),
    customerName,
    shopId: Number(shopId),
    excludeSkuIds,
    ...terms,
    categoryId: category?.id,
    categoryName: category?.categoryName,
    DJcategoryId: classProperty?.id,
    DJcategoryCode: classProperty?.propertyCode,
  }
}

/** Props by their name or code, the first ten. */
export async function findProps(
  { ouId, categoryId }: PropSearch,
  SearchKey: string,
  excludeSkuIds: number[],
  propertyIdGroup: object[] = [],
) {
  const { items } = await call.post<{ items: RequestLine[] | null }>('basicPort', 'SkuManagement/GetProductDetail', {
    ouId,
    SearchKey,
    categoryId: [categoryId],
    brandId: [],
    Sorting: '',
    propertyIdGroup,
    SkipCount: 0,
    MaxResultCount: 10,
    status: 1,
    excludeSkuIds,
    queryCount: false,
    isContainsProperty: true,
  })
  return items ?? []
}

/** A prop to be added to a request, without a price yet. */
export interface PropLine extends NewLine {
  productName: string
  productCode: string
  unitId: number
  unitName: string
  retailPrice: number
  payPrice: number
  payamount: number
  specValue: string
}
export function newProp(row: RequestLine, propMatReqId: number): PropLine {
  const { productId, skuId, unitId, retailPrice, productName, productCode, unitName = '', GGMS } = described(row)
  return {
    groupId: kept.USER_INFO.get()?.groupId ?? 0,
    propMatReqId,
    productId,
    skuId: Number(skuId),
    unitId: Number(unitId),
    retailPrice,
    reqQty: 1,
    payPrice: 0,
    payamount: 0,
    productName,
    productCode,
    specValue: GGMS,
    unitName,
    id: 0,
  }
}

/** The prices for the shop's customer. Goods without a price for this customer cost 0; without an answer it throws. */
export async function priceProps<Line extends Pick<RequestLine, 'skuId' | 'reqQty'>>(
  lines: Line[],
  {
    ouId,
    customerId,
    currencyId,
    taxComputationMode,
  }: Pick<PropSearch, 'ouId' | 'customerId' | 'currencyId' | 'taxComputationMode'>,
): Promise<Line[]> {
  const prices = await call.post<{ skuId: number; wholePrice: number }[] | null>(
    'mcOuPrice',
    'Price/GetPropWholePrice',
    {
      ouId,
      opAreaId: 0,
      wholePriceIds: null,
      ouParentIdLst: null,
      seachProductType: 0,
      newestPriceProductDto: lines.map(({ skuId, unitId }: Line & { unitId?: unknown }) => ({
        id: skuId,
        isUnitEnabled: false,
        basicUnit: unitId,
        salesUnit: unitId,
      })),
      contactId: customerId,
      currencyId,
      taxComputationModeId: taxComputationMode,
    },
  )
  return lines.map((line) => {
    const payPrice = Number(prices?.find(({ skuId }) => Number(skuId) === Number(line.skuId))?.wholePrice ?? 0)
    return { ...line, payPrice, payamount: FLOAT_CALC.multiply(Number(line.reqQty), payPrice) }
  })
}
