import { resolveCode } from '../../engine/codes'
import { pageOf, sorted } from '../../engine/list'
import { asked, chosenBy, productRow } from '../../engine/products'
import { forOffice } from '../../masterData/engine'
import { skuRows } from '../../masterData/goodsRecord'
import { service } from '../../service'
import { areSupplies, suppliesAsked } from '../../storeTerminal/asked'

export default service('everybody', {
  ScanCode: ({ input, user, world }) => chosenBy(user, resolveCode(world, input)),
  GetProductDetail: ({ input, user, world }) =>
    areSupplies(input.categoryId)
      ? pageOf(suppliesAsked(input), input, (supply) => chosenBy(user, { ...supply, id: supply.skuId }))
      : pageOf(sorted(asked(world, input), input.sorting), input, (sku) =>
          chosenBy(user, productRow(world, sku, input)),
        ),
  /** All SKUs of a product, with their costs. */
  GetSKUList: forOffice(({ input, world }) => skuRows(world, input.productID)),
})
