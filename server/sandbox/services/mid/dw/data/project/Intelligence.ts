import { organisationCalls } from '../../../../../dashboards/organisation'
import { service } from '../../../../../service'

export default service(['chain', 'Report'], organisationCalls)
