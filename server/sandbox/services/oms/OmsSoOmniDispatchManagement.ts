import { dispatch } from '../../rooms/parcels'
import { roomService } from '../../rooms/staff'

export default roomService({
  UpdateDipatchForSendByTransCode: ({ input, world }) => dispatch(world, input.input[0]),
})
