import { asked } from '../../../../../chain/answers'
import { found } from '../../../../../chain/goodsApplications'
import { service } from '../../../../../service'

export default service(['chainApplications'], { query: asked(found) })
