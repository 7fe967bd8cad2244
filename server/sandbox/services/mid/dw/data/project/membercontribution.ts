import { memberContribution } from '../../../../../dashboards/organisation'
import { service } from '../../../../../service'

export default service(['chain', 'Report'], { membercontributionNew: memberContribution })
