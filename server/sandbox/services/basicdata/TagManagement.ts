import { tagGroups } from '../../design/plan'
import { service } from '../../service'

export default service(['styleSelection'], { GetAllPtag: () => tagGroups })
