import { asked } from '../../../../chain/answers'
import { addAll, detail, update } from '../../../../chain/goodsApplications'
import { knownGoods } from '../../../../chain/goodsKinds'
import { service } from '../../../../service'

export default service(['chainApplications'], {
  batchAdd: asked(addAll),
  update: asked(update),
  isProductCodeExist: asked(({ input, world }) => !!knownGoods(world, input.productCode)),
  getPreviousProduct: asked(({ input, world }) => knownGoods(world, input.productCode) ?? { productId: null }),
  getProductDetail: asked(detail),
})
