import { statusNames } from '../../engine/kind'
import { among, fitting, from, like, newestFirst, pageOf, until } from '../../engine/list'
import { rowsOf } from '../../engine/lines'
import { owns } from '../../engine/own'
import { mustHave, type Action } from '../../engine/rights'
import { refuse, service, type Fields, type Request, type Asking } from '../../service'
import {
  findPaymentOrder,
  isSettled,
  paymentOrders,
  savePaymentOrder,
  type PaymentOrder,
} from '../../till/paymentOrders'
import { counters } from '../../till/tills'
import type { World } from '../../world'
import { atTill } from '../../till/access'

function shown(world: World, { steps: _steps, ...order }: PaymentOrder) {
  const named = (rows: { id: number }[], id: unknown) => rows.find((row) => row.id === Number(id)) as Fields | undefined
  return {
    ...order,
    statusName: statusNames[order.status],
    shopName: named(world.shops, order.shopId)?.shopName ?? '',
    counterName: named(counters(world), order.counterId)?.counterName ?? '',
  }
}

/** A step of the review for each named order. */
const step =
  (right: Action, label: string, leadsFrom: number[], to: number) =>
  ({ body, user, world }: Request) => {
    mustHave(user, 'shiftPaymentOrder', right)
    for (const { id } of body as { id: string }[]) {
      const order = findPaymentOrder(world, id)
      if (!leadsFrom.includes(order.status))
        return { succeeded: false, message: `单据${order.billCode}${statusNames[order.status]}，不能${label}` }
      const now = new Date().toISOString()
      Object.assign(order, { status: to, checkTime: to === 4 ? now : '', checker: to === 4 ? user.userName : '' })
      order.steps.push({ createdTime: now, userName: user.userName, checkResult: label })
    }
    return { succeeded: true, message: '' }
  }

function remove({ user, world }: Asking, id: unknown) {
  mustHave(user, 'shiftPaymentOrder', 'Delete')
  const order = findPaymentOrder(world, id)
  if ([1, 4].includes(order.status)) refuse('已送审或已生效的单据不能删除')
  paymentOrders(world).splice(paymentOrders(world).indexOf(order), 1)
}

/** Reviews and deletions name several orders in the body. */
function named({ input, body, world }: Asking) {
  const ids = [input.id ?? [], rowsOf(body).map(({ id }) => id)].flat().map(Number)
  return paymentOrders(world).filter(({ id }) => ids.includes(id))
}

export default service(atTill(named), {
  CheckBillIsExist: ({ input, world }) => isSettled(world, input),
  Create: ({ body, user, world }) => ({ id: savePaymentOrder(world, user, body as Fields) }),
  Update: ({ body, user, world }) => ({ id: savePaymentOrder(world, user, body as Fields) }),
  Get: ({ input, world }) => shown(world, findPaymentOrder(world, input.id)),
  GetList(request) {
    const { input, world } = request
    const own = paymentOrders(world).filter(({ shopId }) => owns(request, { shopId }))
    const found = fitting(own, input, {
      billCode: like('billCode'),
      shopId: among('shopId'),
      cashierId: among('cashierId'),
      counterId: among('counterId'),
      classIds: among('classId'),
      createdTimeBigen: from('createdTime'),
      createdTimeEnd: until('createdTime'),
      checkTimeBigen: from('checkTime'),
      checkTimeEnd: until('checkTime'),
    })
    return pageOf(newestFirst(found), input, (order) => shown(world, order))
  },
  Send: step('Send', '送审', [0, 3], 1),
  AntiSend: step('AntiSend', '反送审', [1], 0),
  Audit: step('Audit', '审核', [1], 4),
  AntiAudit: step('AntiAudit', '反审核', [4], 0),
  Delete: (request) => remove(request, request.input.id),
  BatchDelete(request) {
    for (const { id } of request.body as { id: number }[]) remove(request, id)
  },
})
