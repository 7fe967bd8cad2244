import { call } from '@/api'
import { isOn } from '../counter/switches'
import type { Goods } from './listed'
import { foodScope } from './orderingCentre'

export interface PosProperty {
  propertyCode: string
  propertyName: string
  basPropertyValueList: { propertyValueCode: string; propertyValueName: string }[]
}

/** What may be said about each piece of a product. */
export async function GetPosPropertySource({ productId }: Pick<Goods, 'productId'>) {
  if (!isOn('isOpenPosShowProperty')) return []
  return (
    (await call.post<PosProperty[] | null>('retailPort', 'SdQrFood/GetOneProductProperty', {
      ProductId: productId,
      ...foodScope(),
    })) ?? []
  )
}
