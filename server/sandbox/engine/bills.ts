import { dayOf, dayText } from '../world/clock'
import { refuse } from '../service'
import type { World } from '../world'
import type { Account } from '../world/people'
import type { Bill, BillKind } from './kind'

const counters = (world: Pick<World, 'keep'>) => world.keep('counters', () => new Map<string, number>())

/** The next number of a sequence, by the sequence's name. */
export function next(world: Pick<World, 'keep'>, name: string, first = 1) {
  const number = counters(world).get(name) ?? first
  counters(world).set(name, number + 1)
  return number
}

/** The retailer's day, as users see it. */
const day = (time: Date) => dayText(dayOf(time.getTime())).replaceAll('-', '')

/** A number such as DB202612230001. */
export const billCode = (world: Pick<World, 'keep'>, prefix: string, time = new Date()) =>
  `${prefix}${day(time)}${String(next(world, prefix + day(time))).padStart(4, '0')}`

/** What the demo's first bills have moved. The opening stock already includes these moves. */
export const demoMoves = (world: Pick<World, 'keep'>) =>
  world.keep('demoMoves', () => [] as { file: string; bill: Bill; moved: Bill['moved'] }[])

/** All bills of a kind, the newest last. Both sides of a transfer share theirs. */
export function billsOf(world: World, { file, demo }: Pick<BillKind, 'file' | 'demo'>): Bill[] {
  const isNew = !world.keep('billFiles', () => new Set<string>()).has(file)
  const bills = world.keep(`bills.${file}`, () => [] as Bill[])
  if (isNew) {
    world.keep('billFiles', () => new Set<string>()).add(file)
    bills.push(...(demo?.(world) ?? []))
    demoMoves(world).push(...bills.map((bill) => ({ file, bill, moved: { ...bill.moved } })))
  }
  return bills
}

export const findBill = (world: World, kind: Pick<BillKind, 'file' | 'demo'>, id: unknown) =>
  billsOf(world, kind).find((bill) => bill.id === Number(id)) ?? refuse('单据不存在或已被删除')

/** An empty bill of this user. The caller adds it to `billsOf` once it is complete. */
export function newBill(
  world: World,
  kind: BillKind,
  user: Pick<Account, 'userId' | 'userName'>,
  time = new Date(),
): Bill {
  return {
    ...structuredClone(kind.header),
    id: next(world, 'bill', 5001),
    billCode: billCode(world, kind.prefix, time),
    ouId: world.group.ouId,
    createrId: user.userId,
    createdBy: user.userName,
    createdTime: time.toISOString(),
    concurrencyStamp: 1,
    [kind.status]: 0,
    lines: [],
    moved: {},
  }
}
