import { asked } from '../../../../../chain/answers'
import { detail, found, saved } from '../../../../../chain/newStores'
import { service } from '../../../../../service'

export default service(['chainApplications'], {
  query: asked(found),
  getDetail: asked(detail),
  add: asked(saved),
  modify: asked(saved),
})
