import { service } from '../../service'
import { orderTags } from '../../till/foodMenu'
import { atTill } from '../../till/access'

export default service(atTill(), { GetAllTag: ({ world }) => orderTags(world) })
