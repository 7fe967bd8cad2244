import { service } from '../../service'
import { lateFood } from '../../till/foodOrders'
import { atTill } from '../../till/access'

export default service(atTill(), {
  GetOrderTimeOut: ({ input, world }) => lateFood(world, Number(input.counterId), input),
})
