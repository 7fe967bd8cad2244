import { targetDisplays } from '../../book/performance'
import { service } from '../../service'

export default service({ GetOuTargetDisplayList: targetDisplays })
