import { points } from '../../rooms/robots'
import { roomService } from '../../rooms/staff'

export default roomService({ GetCoordinates: ({ input }) => points(input.ouId) })
