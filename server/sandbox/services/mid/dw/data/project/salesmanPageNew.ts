import { roleService } from '../../../../../dashboards/roles'

export default roleService('salesman')
