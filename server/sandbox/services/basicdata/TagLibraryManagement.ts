import { service } from '../../service'
import { orderTags } from '../../till/menu'

export default service({ GetAllTag: ({ world }) => orderTags(world) })
