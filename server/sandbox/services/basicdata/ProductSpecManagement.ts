import { specTable } from '../../masterData/goods'
import { service } from '../../service'

export default service('everybody', { GetAllSpec: ({ input, world }) => specTable(world, input.productID) })
