import { asked, reviewed } from '../../../../../chain/answers'
import { remove, send } from '../../../../../chain/newStores'
import { service } from '../../../../../service'

export default service(['chainApplications'], { send: reviewed(send), delete: asked(remove) })
