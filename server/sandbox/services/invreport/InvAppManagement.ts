import { pageOf } from '../../engine/list'
import { asked, productRow } from '../../engine/products'
import { service } from '../../service'

export default service(['ShopTools', 'MPOS'], {
  /** The goods of a shop, for its devices. */
  QueryProduct: ({ input, world }) => pageOf(asked(world, input), input, (sku) => productRow(world, sku, input)),
})
