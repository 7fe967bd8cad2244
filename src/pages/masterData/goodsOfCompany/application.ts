import type { Text } from '@/api'
import { kept } from '@/store'
import type { KnownGoods, Property } from './goodsFormApi'

/** The organisation that applies. */
export interface Applicant {
  id: number
  name: string
  code: string
}

/** The user's organisation. Its name is in quotation marks in storage and in old sign-ins, so these are removed. */
export const ownOu = (): Applicant => ({
  id: Number(kept.ouId.get()),
  name: (kept.ouName.get() ?? '').replace(/["“”]/g, ''),
  code: kept.USER_INFO.get()?.ouCode ?? '',
})

/** New goods, or goods that the chain already has and assigns to the organisation. */
export const operations = { add: 1, distribute: 0 }

const defaultFields = {
  groupId: 0,
  supplierId: 0,
  codingRuleId: 0,
  salePropertyId: 0,
  costMethodId: 0,
  discount: 0,
  vipPrice: 0,
  wholePrice: 0,
  purchasePrice: 0,
  remark: '',
}

/** The chain's classifications of goods, under the names that an application has for them. */
export function sorting(propertys: Property[]) {
  const findProperty = (code: string) => propertys.find(({ propertyCode }) => propertyCode === code)
  const nameOf = (code: string) => findProperty(code)?.propertyValueName ?? ''
  return {
    kindId: Number(findProperty('Model')?.propertyValueId) || 0,
    kindName: nameOf('Model'),
    itemId: findProperty('Item')?.propertyValueId ?? 0,
    itemName: nameOf('Item'),
    seriesId: findProperty('Series')?.propertyValueId ?? 0,
    seriesName: nameOf('Series'),
    categoryAliasId: Number(findProperty('Kind')?.propertyValueId) || 0,
    categoryAlias: nameOf('Kind'),
  }
}

export const applicationOf = ({ id, code }: Pick<Applicant, 'id' | 'code'>, fields: object) => ({
  ouId: id,
  ouCode: code,
  ...defaultFields,
  ...fields,
})

/** An application for goods that the chain has already. */
export function transformData(
  { productId, qzUploadProductVo: goods, productPropertyNameVos }: KnownGoods,
  applicant: Pick<Applicant, 'id' | 'code'>,
) {
  const { brand, unit, category, productCode, productName, barcode, retailPrice, specs } = goods
  const propertys = productPropertyNameVos ?? []
  return applicationOf(applicant, {
    operationId: operations.distribute,
    productId,
    productCode,
    productName,
    barcode,
    retailPrice,
    brandId: brand?.id,
    brandCode: brand?.brandCode,
    brandName: brand?.brandName,
    unitId: unit?.id,
    unitCode: unit?.unitCode,
    unitName: unit?.unitName,
    categoryId: category?.id,
    categoryCode: category?.categoryCode,
    basGoodsKindId: category?.id,
    ...sorting(propertys),
    specs: specs ?? [],
    propertys,
  })
}

/** The state of the goods themselves, not of their application. */
export const businessStates: Record<number, { text: Text; color: 'orange' | 'green' | 'red' } | undefined> = {
  1: { text: ['goodsNotAdded', '未添加'], color: 'orange' },
  2: { text: ['goodsAdded', '已添加'], color: 'green' },
  3: { text: ['goodsNotAllowed', '不允许'], color: 'red' },
  4: { text: ['goodsAllowed', '允许'], color: 'green' },
}
