import { among, fitting, like, withStatus } from '../engine/list'
import * as records from '../engine/ownership'
import { ofOu } from '../engine/products'
import type { Fields, Request } from '../service'
import { supplies, supplyCategories, type Supply } from '../world/shopEquipment'

const numbers = (value: unknown) => [value ?? []].flat().map(Number)
export const areSupplies = (categoryId: unknown) =>
  numbers(categoryId).some((id) => supplyCategories.some(({ childNodes }) => childNodes[0].id === id))

/** The supplies that fit a query. A property without values doesn't filter. */
export function suppliesAsked(input: Fields): Supply[] {
  const groups = ((input.propertyIdGroup ?? []) as Fields[]).map(({ propertyId: id, propertyValueCode }) => ({
    id: Number(id),
    codes: [propertyValueCode ?? []].flat().map(String),
  }))
  const fits = ({ basProductPropertyRpcDtos }: Supply) =>
    groups.every(
      ({ id, codes }) =>
        !codes.length ||
        basProductPropertyRpcDtos.some((value) => value.propertyId === id && codes.includes(value.propertyValueCode)),
    )
  const excluded = numbers(input.excludeSkuIds)
  return fitting(withStatus(supplies, input), input, {
    ouId: ofOu,
    searchKey: like('productName', 'productCode'),
    productName: like('productName'),
    categoryId: among('categoryId'),
  }).filter((supply) => fits(supply) && !excluded.includes(supply.skuId))
}

/** Whether a record of the store terminal belongs to one of the user's shops or customers. */
export const owns = (request: Pick<Request, 'user' | 'world'>, { shopId, customerId }: Fields) =>
  records.owns(request, { shopId, customerId })

/** Users see the balances of the customer for whom they work, or who runs their shop. */
export const ownsCustomer = (request: Pick<Request, 'user' | 'world'>, customerId: unknown) =>
  records.owns(request, { customerId })
