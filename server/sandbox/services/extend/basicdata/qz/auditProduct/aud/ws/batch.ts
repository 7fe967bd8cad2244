import { asked } from '../../../../../../../chain/answers'
import { sendAll } from '../../../../../../../chain/goodsApplications'
import { service } from '../../../../../../../service'

export default service(['chainApplications'], { send: asked(sendAll) })
