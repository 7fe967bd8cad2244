import { service } from '../../service'
import { lateFood } from '../../till/foodOrders'

export default service({
  GetOrderTimeOut: ({ input, world }) => lateFood(world, Number(input.counterId), input),
})
