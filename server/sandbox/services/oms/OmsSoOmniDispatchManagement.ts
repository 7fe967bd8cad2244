import { dispatch } from '../../rooms/parcels'
import { service } from '../../service'

export default service({ UpdateDipatchForSendByTransCode: ({ input, world }) => dispatch(world, input.input[0]) })
