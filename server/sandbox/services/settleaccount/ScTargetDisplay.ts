import { targetDisplays } from '../../book/performance'
import { displayCalls } from '../../finance/targets'
import { service } from '../../service'

export default service(['APPFinance', 'APPBI'], { GetOuTargetDisplayList: targetDisplays, ...displayCalls })
