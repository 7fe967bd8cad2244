import { specTable } from '../../masterData/goodsRecord'
import { service } from '../../service'

export default service('everybody', { GetAllSpec: ({ input, world }) => specTable(world, input.productID) })
