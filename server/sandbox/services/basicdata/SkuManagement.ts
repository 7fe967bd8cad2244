import { resolveCode } from '../../engine/codes'
import { pageOf, sorted } from '../../engine/list'
import { asked, asSeenBy, productRow } from '../../engine/products'
import { forOffice } from '../../masterData/engine'
import { skuRows } from '../../masterData/goodsRecord'
import { service } from '../../service'
import { areSupplies, suppliesAsked } from '../../storeTerminal/requestedSupplies'

export default service('everybody', {
  ScanCode: ({ input, user, world }) => asSeenBy(user, resolveCode(world, input)),
  GetProductDetail: ({ input, user, world }) =>
    areSupplies(input.categoryId)
      ? pageOf(suppliesAsked(input), input, (supply) => asSeenBy(user, { ...supply, id: supply.skuId }))
      : pageOf(sorted(asked(world, input), input.sorting), input, (sku) =>
          asSeenBy(user, productRow(world, sku, input)),
        ),
  /** All SKUs of a product, with their costs. */
  GetSKUList: forOffice(({ input, world }) => skuRows(world, input.productID)),
})
