import { gridHeader } from '../../../../../dashboards/organisation'
import { service } from '../../../../../service'

export default service(['chain', 'Report'], { header: gridHeader })
