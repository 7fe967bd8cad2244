import { points } from '../../rooms/robots'
import { service } from '../../service'

export default service({ GetCoordinates: ({ input }) => points(input.ouId) })
