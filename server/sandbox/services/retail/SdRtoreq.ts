import { refuse, service, type Asking } from '../../service'
import { applyForReturn } from '../../till/returnApplications'
import { orders } from '../../till/orders'
import { atTill } from '../../till/access'

const named = ({ input, world }: Asking) => orders(world).find(({ id }) => id === Number(input.id))

export default service(atTill(named), {
  NewCreate({ input, user, world }) {
    const { id } = orders(world).find((order) => order.id === Number(input.id)) ?? refuse('订单不存在')
    applyForReturn(world, user, id)
  },
})
