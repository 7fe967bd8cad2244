import { points } from '../../smartMachine/robotPoints'
import { machineService } from '../../smartMachine/staff'

export default machineService({ GetCoordinates: ({ input }) => points(input.ouId) })
