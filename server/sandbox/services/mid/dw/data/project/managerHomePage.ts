import { ousOfRole, proportions } from '../../../../../dashboards/roles'
import { service } from '../../../../../service'

export default service({ update_proportion: proportions, query: ousOfRole })
