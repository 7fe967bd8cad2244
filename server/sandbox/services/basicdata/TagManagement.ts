import { service } from '../../service'
import { tagGroups } from '../../styleSelection/plan'

export default service(['styleSelection'], { GetAllPtag: () => tagGroups })
