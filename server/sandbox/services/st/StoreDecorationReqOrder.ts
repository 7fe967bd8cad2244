import { service } from '../../service'
import { decorationMethods } from '../../storeTerminal/decoration'

export default service(['APP-StoreTerminal'], decorationMethods)
