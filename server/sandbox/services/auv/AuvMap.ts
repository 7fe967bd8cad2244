import { points } from '../../smartMachine/robots'
import { machineService } from '../../smartMachine/staff'

export default machineService({ GetCoordinates: ({ input }) => points(input.ouId) })
