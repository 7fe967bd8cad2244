import { dispatch } from '../../smartMachine/parcels'
import { machineService } from '../../smartMachine/staff'

export default machineService({
  UpdateDipatchForSendByTransCode: ({ input, world }) => dispatch(world, input.input[0]),
})
