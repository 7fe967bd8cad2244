import { service } from '../../service'
import { orderTags } from '../../till/menu'
import { atTill } from '../../till/access'

export default service(atTill(), { GetAllTag: ({ world }) => orderTags(world) })
