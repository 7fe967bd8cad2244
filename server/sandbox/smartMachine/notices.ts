import { dayOf, startOf } from '../world/clock'
import { next } from '../engine/bills'
import { fitting, from } from '../engine/list'
import { paged, refuse, type Request } from '../service'
import type { World } from '../world'

/** A message to the staff of a field. */
interface Notice {
  id: number
  ouId: number
  billNo: string
  billName: string
  sendTime: string
  msgContent: string
  moduleUrl: string
  businessId: number
}
/** A device that needs help. */
interface DeviceException {
  id: number
  ouId: number
  deviceCode: string
  deviceName: string
  amhsTypeName: string
  location: string
  exceptionReason: string
  isHandled: boolean
  createdTime: string
}

/** The number of this system in the message service. */
export const machineSystem = 15
const firstId = 9_000_001
const notices = (world: World) => world.keep('machineNotices', () => [] as Notice[])
export const exceptions = (world: World) => world.keep('deviceExceptions', () => [] as DeviceException[])
const readIds = ({ user, world }: Pick<Request, 'user' | 'world'>) =>
  world.keep(`machineNotices.${user.userId}`, () => new Set<number>())

export const notify = (world: World, notice: Omit<Notice, 'id' | 'sendTime'>) =>
  void notices(world).push({ ...notice, id: next(world, 'machineNotice', firstId), sendTime: new Date().toISOString() })
export const raise = (world: World, exception: Omit<DeviceException, 'id' | 'isHandled' | 'createdTime'>) =>
  void exceptions(world).push({
    ...exception,
    id: next(world, 'deviceException', 401),
    isHandled: false,
    createdTime: new Date().toISOString(),
  })

/** How many days back each filter goes; undefined means all time. */
const daysByDateType = [undefined, 0, 6, 29]
export function listNotices(request: Request) {
  const { input, world } = request
  const days = daysByDateType[Number(input.dateType) || 0]
  const start = new Date(startOf(dayOf(Date.now()) - (days ?? 0)))
  const ouNotices = notices(world)
    .filter(({ ouId }) => ouId === Number(input.ouId))
    .map((notice) => ({ ...notice, status: readIds(request).has(notice.id) ? 2 : 1 }))
    .reverse()
  return {
    ...paged(days === undefined ? ouNotices : fitting(ouNotices, { start }, { start: from('sendTime') }), input),
    unreadCount: ouNotices.filter(({ status }) => status === 1).length,
  }
}
export function findNotice(request: Request) {
  const found = notices(request.world).find(({ id }) => id === Number(request.input.id)) ?? refuse('消息不存在')
  return { ...found, status: readIds(request).has(found.id) ? 2 : 1 }
}
/** Ids of to-dos begin with ten million. */
export const isNotice = (id: unknown) => Number(id) >= firstId && Number(id) < 10_000_000
export function markRead(request: Request) {
  for (const id of (request.input.idList ?? []) as number[]) readIds(request).add(Number(id))
}
