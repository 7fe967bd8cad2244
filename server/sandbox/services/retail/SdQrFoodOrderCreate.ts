import { service } from '../../service'
import { foodOrderDelays } from '../../till/foodOrders'
import { atTill } from '../../till/access'

export default service(atTill(), {
  GetOrderTimeOut: ({ input, world }) => foodOrderDelays(world, Number(input.counterId), input),
})
