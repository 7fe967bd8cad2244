import { reviewed } from '../../../../../../chain/answers'
import { step } from '../../../../../../chain/goodsApplications'
import { service } from '../../../../../../service'

export default service(['chainApplications'], { send: reviewed(step('antiSend')) })
