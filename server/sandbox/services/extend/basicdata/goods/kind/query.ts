import { asked } from '../../../../../chain/answers'
import { goodsKinds } from '../../../../../chain/goodsKinds'
import { service } from '../../../../../service'

/** The list leaves out the fields of each. */
export default service(['chainApplications'], {
  all: asked(() => ({
    total: goodsKinds.length,
    data: goodsKinds.map(({ goodsFieldsList: _fields, ...kind }) => kind),
  })),
})
