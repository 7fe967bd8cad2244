import { ousOfRole, proportions } from '../../../../../dashboards/roles'
import { service } from '../../../../../service'

export default service(['chain', 'Report'], { update_proportion: proportions, query: ousOfRole })
