import { supplies } from '../../rooms/refill'
import { roomService } from '../../rooms/staff'

export default roomService({ InvReoprt: supplies })
