import { call } from '@/api'
import { isOn } from '../counter/switches'
import type { Goods } from './listedGoods'
import { foodScope } from './orderingCentre'

export interface PosProperty {
  propertyCode: string
  propertyName: string
  basPropertyValueList: { propertyValueCode: string; propertyValueName: string }[]
}

/** What was chosen, in the order of the properties: so each value is read back from the property to which it belongs. */
export const chosenNames = (properties: PosProperty[], chosen: Record<string, string>) =>
  properties.map(({ propertyCode }) => chosen[propertyCode]).filter(Boolean)

/** The properties that can be chosen for each piece of a product, such as its flavour. */
export async function GetPosPropertySource({ productId }: Pick<Goods, 'productId'>) {
  if (!isOn('isOpenPosShowProperty')) return []
  return (
    (await call.post<PosProperty[] | null>('retailPort', 'SdQrFood/GetOneProductProperty', {
      ProductId: productId,
      ...foodScope(),
    })) ?? []
  )
}

/** The properties of several products. One answer for all of them wouldn't say whose is whose. */
export async function GetPosPropertySourceArray(productIds: number[]) {
  if (!isOn('isOpenPosShowProperty')) return () => []
  const propertyLists = await Promise.all(
    productIds.map((id) =>
      call.post<PosProperty[] | null>('retailPort', 'SdQrFood/GetBatchOneProductProperty', {
        productIds: [id],
        ...foodScope(),
      }),
    ),
  )
  return (productId: number) => propertyLists[productIds.indexOf(productId)] ?? []
}
