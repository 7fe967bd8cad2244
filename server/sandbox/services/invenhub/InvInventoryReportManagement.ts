import { supplies } from '../../smartMachine/refill'
import { machineService } from '../../smartMachine/staff'

export default machineService({ InvReoprt: supplies })
