import { codeTrack } from '../../inventory/codes'
import { service } from '../../service'

export default service(['Report'], { QueryUniqueList: codeTrack })
