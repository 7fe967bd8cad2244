import { next } from '../engine/bills'
import { refuse } from '../service'
import type { World } from '../world'
import type { Account } from '../world/people'

/** An application to return goods of an order that is too old. */
export interface ReturnApplication {
  id: number
  orderId: number
  clerkId: number
  createdBy: string
  createdTime: string
  /** The office's decision. Without one it agrees after ten seconds. */
  status?: number
}

const names: Record<number, string> = { 0: '未审核', 3: '审核不通过', 4: '已审核', 6: '已过期' }
const tenSeconds = 10_000

export const applications = (world: Pick<World, 'keep'>) =>
  world.keep('returnApplications', () => new Map<number, ReturnApplication>())
export const applicationStatus = ({ status, createdTime }: ReturnApplication) =>
  status ?? (Date.now() - Date.parse(createdTime) > tenSeconds ? 4 : 0)
export const applicationName = (application: ReturnApplication) => names[applicationStatus(application)]

export function applyForReturn(world: World, user: Account, orderId: number) {
  const known = applications(world).get(orderId)
  if (known && [0, 4].includes(applicationStatus(known))) refuse(`该订单的退货申请${applicationName(known)}`)
  applications(world).set(orderId, {
    id: next(world, 'returnApplication', 1),
    orderId,
    clerkId: user.employeeId,
    createdBy: user.userName,
    createdTime: new Date().toISOString(),
  })
}
