import { call } from '@/api'
import {
  described,
  firstChildNode,
  materialTerms,
  priceProps,
  propertyOf,
  requestLines,
  requestKinds,
  withQty,
  type RequestHeader,
  type RequestLine,
} from '@/storeTerminal'
import { kept } from '@/store'

/** The values that the page for finding materials gets. */
export interface MaterialSearch {
  type: 'materialReq'
  id: number
  ouId: number
  customerCode?: string
  customerId: number | ''
  customerName: string
  shopId: number
  categoryId?: number
  categoryName?: string
  /** 1 standard, 2 made to order. */
  materialType: number
  /** The properties that say whether a material is standard, and of which class it is. */
  WlcategoryId?: number
  WlattributeId?: number
  excludeSkuIds: number[]
  currencyId?: number
  taxComputationMode?: number
}

export async function materialSearch({
  id,
  ouId,
  customerCode,
  customerId,
  customerName,
  shopId,
  materialType,
}: RequestHeader): Promise<MaterialSearch> {
  const [category, standardProperty, classProperty, excludeSkuIds, terms] = await Promise.all([
    firstChildNode('CategoryManagement/SearchTree', { CategoryCode: 'WL', CategoryName: '物料' }),
    firstChildNode('PropertyManagement/SearchTree', { PropertyName: '是否标准物料', PropertyCode: 'SFBW' }),
    firstChildNode('PropertyManagement/SearchTree', { PropertyName: '物料分类', PropertyCode: 'WLFL' }),
    call.get<number[] | null>('storeterminal', 'MaterialReq/GetSkuIds', { id, isScreen: 1 }),
    materialTerms(ouId, customerId).catch(() => undefined),
  ])
  return {
    type: 'materialReq',
    id,
    ouId,
    customerCode,
    customerId,
    customerName,
    shopId: Number(shopId),
    categoryId: category?.id,
    categoryName: category?.categoryName,
    materialType,
    WlcategoryId: standardProperty?.id,
    WlattributeId: classProperty?.id,
    excludeSkuIds: excludeSkuIds ?? [],
    ...terms,
  }
}

/** A motif that was chosen for a material, and how often. */
export interface ChosenScreen {
  screenId: number
  screenName: string
  /** How many pieces a shop may have; 0 means no limit. */
  maxReqQty: number
  reqQty: number
  /** The quantity with this motif in other requests. */
  screenapplyQty?: number
}

/** A material that will be added to the request. */
export interface Material extends RequestLine {
  /** "1": it is printed with a motif, and can be requested with several. */
  hmglwl: string
  /** The form that its motifs must have. */
  BSvalue: number
  WLFLCode: string
  unitId: number
  screenData: ChosenScreen[]
}

/** A found material, as a line with one piece. */
export function materialOf(row: Material): Material {
  const value = (name: string) => String(propertyOf(row, name)?.propertyValueCode ?? '')
  return withQty(
    {
      ...described(row),
      skuId: Number(row.skuId || row.id),
      id: 0,
      payPrice: Number(row.payPrice) || Number(row.retailPrice) || 0,
      payamount: 0,
      reqQty: 1,
      hmglwl: value('hmglwl'),
      BSvalue: Number(value('BS')) || 0,
      WLFLCode: value('WLFL'),
      screenId: 0,
      screenData: [],
    },
    1,
  )
}

/**
 * Materials with the price for the shop's customer. Without one they keep their own price, so that a shop can still
 * request them.
 */
export async function priced(materials: Material[], searchValues: MaterialSearch): Promise<Material[]> {
  const pricedMaterials = await priceProps(materials, {
    ...searchValues,
    customerId: Number(searchValues.customerId),
  }).catch(() => undefined)
  return materials.map((material, index) => (pricedMaterials?.[index].payPrice ? pricedMaterials[index] : material))
}

/** The lines that materials become: one for each motif. */
export const linesOf = (materials: Material[]): RequestLine[] =>
  materials.flatMap((material) =>
    material.screenData.length
      ? material.screenData.map(({ screenId, screenName, maxReqQty, reqQty, screenapplyQty = 0 }) => ({
          ...material,
          screenId,
          screenName,
          screenMaxQty: maxReqQty,
          reqQty,
          screenapplyQty,
        }))
      : [{ ...material, screenId: 0 }],
  )
export const linesOnRequest = (id: number) => requestLines(requestKinds.materialReq.listing, id)

/** A line in the format of the request. */
export const newLine = (
  { id: propMatReqId, shopId }: Pick<MaterialSearch, 'id' | 'shopId'>,
  {
    productId,
    skuId,
    unitId,
    retailPrice,
    productName,
    productCode,
    unitName,
    reqQty,
    payPrice,
    screenId,
    screenName = '',
    GGMS,
  }: RequestLine,
) => ({
  groupId: kept.USER_INFO.get()?.groupId ?? 0,
  propMatReqId,
  shopId,
  productId,
  skuId,
  unitId,
  retailPrice,
  productName,
  productCode,
  unitName,
  ...withQty({ reqQty, payPrice, payamount: 0 }, Number(reqQty)),
  reqQty: Number(reqQty),
  specValue: GGMS,
  screenId,
  screenName,
  id: 0,
})
