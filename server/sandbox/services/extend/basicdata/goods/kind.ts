import { asked } from '../../../../chain/answers'
import { goodsKinds } from '../../../../chain/goodsKinds'
import { refuse, service } from '../../../../service'

export default service(['chainApplications'], {
  query: asked(({ input }) => goodsKinds.find(({ id }) => id === Number(input.id)) ?? refuse('商品分类不存在')),
})
