import { refuse, service } from '../../service'
import { applyForReturn } from '../../till/applications'
import { orders } from '../../till/orders'

export default service({
  NewCreate({ input, user, world }) {
    const { id } = orders(world).find((order) => order.id === Number(input.id)) ?? refuse('订单不存在')
    applyForReturn(world, user, id)
  },
})
