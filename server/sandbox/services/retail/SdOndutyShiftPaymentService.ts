import { statusNames } from '../../engine/kind'
import { among, fitting, from, like, newestFirst, pageOf, until } from '../../engine/list'
import { rowsOf } from '../../engine/lines'
import { owns } from '../../engine/ownership'
import { mustHave, type Action } from '../../engine/rights'
import { refuse, service, type Fields, type Request, type Asking } from '../../service'
import {
  findPaymentOrder,
  hasPaymentOrder,
  paymentOrders,
  savePaymentOrder,
  type PaymentOrder,
} from '../../till/paymentOrders'
import { counters } from '../../till/tills'
import type { World } from '../../world'
import { atTill } from '../../till/access'

function orderRow(world: World, { steps: _steps, ...order }: PaymentOrder) {
  const findById = (rows: { id: number }[], id: unknown) =>
    rows.find((row) => row.id === Number(id)) as Fields | undefined
  return {
    ...order,
    statusName: statusNames[order.status],
    shopName: findById(world.shops, order.shopId)?.shopName ?? '',
    counterName: findById(counters(world), order.counterId)?.counterName ?? '',
  }
}

/** A step of the review for each named order. */
const step =
  (right: Action, label: string, allowedStatuses: number[], newStatus: number) =>
  ({ body, user, world }: Request) => {
    mustHave(user, 'shiftPaymentOrder', right)
    for (const { id } of body as { id: string }[]) {
      const order = findPaymentOrder(world, id)
      if (!allowedStatuses.includes(order.status))
        return { succeeded: false, message: `单据${order.billCode}${statusNames[order.status]}，不能${label}` }
      const now = new Date().toISOString()
      Object.assign(order, {
        status: newStatus,
        checkTime: newStatus === 4 ? now : '',
        checker: newStatus === 4 ? user.userName : '',
      })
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
function ordersAsked({ input, body, world }: Asking) {
  const ids = [input.id ?? [], rowsOf(body).map(({ id }) => id)].flat().map(Number)
  return paymentOrders(world).filter(({ id }) => ids.includes(id))
}

export default service(atTill(ordersAsked), {
  CheckBillIsExist: ({ input, world }) => hasPaymentOrder(world, input),
  Create: ({ body, user, world }) => ({ id: savePaymentOrder(world, user, body as Fields) }),
  Update: ({ body, user, world }) => ({ id: savePaymentOrder(world, user, body as Fields) }),
  Get: ({ input, world }) => orderRow(world, findPaymentOrder(world, input.id)),
  GetList(request) {
    const { input, world } = request
    const ownOrders = paymentOrders(world).filter(({ shopId }) => owns(request, { shopId }))
    const matchingOrders = fitting(ownOrders, input, {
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
    return pageOf(newestFirst(matchingOrders), input, (order) => orderRow(world, order))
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
