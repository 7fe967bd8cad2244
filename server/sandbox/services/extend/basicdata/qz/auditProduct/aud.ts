import { asked, reviewed } from '../../../../../chain/answers'
import { remove, step } from '../../../../../chain/goodsApplications'
import { service } from '../../../../../service'

export default service(['chainApplications'], { send: reviewed(step('send')), delete: asked(remove) })
