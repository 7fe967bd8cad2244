import { asked, reviewed } from '../../chain/answers'
import { addApplications, detail, found, remove, sendApplications, step, update } from '../../chain/goodsApplications'
import { goodsKinds, knownGoods, classificationRows } from '../../chain/goodsKinds'
import { refuse, service } from '../../service'

/** Applications for goods. */
export default service(['chainApplications'], {
  'basicdata/goods/kind/query': asked(
    ({ input }) => goodsKinds.find(({ id }) => id === Number(input.id)) ?? refuse('商品分类不存在'),
  ),
  // The list leaves out the fields of each kind of goods.
  'basicdata/goods/kind/query/all': asked(() => ({
    total: goodsKinds.length,
    data: goodsKinds.map(({ goodsFieldsList: _fields, ...kind }) => kind),
  })),
  'basicdata/common/query/info/by/model': asked(({ body }) => classificationRows((body as number[])[0])),

  'basicdata/qz/product/application/query': asked(found),
  'basicdata/qz/product/getProductDetail': asked(detail),
  'basicdata/qz/product/getPreviousProduct': asked(
    ({ input, world }) => knownGoods(world, input.productCode) ?? { productId: null },
  ),
  'basicdata/qz/product/isProductCodeExist': asked(({ input, world }) => !!knownGoods(world, input.productCode)),
  'basicdata/qz/product/batchAdd': asked(addApplications),
  'basicdata/qz/product/update': asked(update),

  'basicdata/qz/auditProduct/aud/send': reviewed(step('send')),
  'basicdata/qz/auditProduct/aud/ws/batch/send': asked(sendApplications),
  'basicdata/qz/auditProduct/aud/anti/send': reviewed(step('antiSend')),
  'basicdata/qz/auditProduct/aud/delete': asked(remove),
})
