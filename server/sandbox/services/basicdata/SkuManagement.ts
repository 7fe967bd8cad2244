import { resolveCode } from '../../engine/codes'
import { pageOf } from '../../engine/list'
import { asked, productRow } from '../../engine/products'
import { forOffice } from '../../masterData/engine'
import { skuRows } from '../../masterData/goods'
import { service } from '../../service'
import { areSupplies, suppliesAsked } from '../../storeTerminal/asked'

export default service('everybody', {
  ScanCode: ({ input, world }) => resolveCode(world, input),
  GetProductDetail: ({ input, world }) =>
    areSupplies(input.categoryId)
      ? pageOf(suppliesAsked(input), input, (supply) => ({ ...supply, id: supply.skuId }))
      : pageOf(asked(world, input), input, (sku) => productRow(world, sku, input)),
  /** All SKUs of one product, with what they cost. */
  GetSKUList: forOffice(({ input, world }) => skuRows(world, input.productID)),
})
