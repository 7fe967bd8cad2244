import { resolveCode } from '../../engine/codes'
import { pageOf } from '../../engine/list'
import { asked, productRow } from '../../engine/products'
import { service } from '../../service'

export default service({
  ScanCode: ({ input, world }) => resolveCode(world, input),
  GetProductDetail: ({ input, world }) => pageOf(asked(world, input), input, (sku) => productRow(world, sku, input)),
})
