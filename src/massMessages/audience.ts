import { call, ServerError } from '@/api'
import {
  askMembers,
  fanListRequest,
  type CustomerRow,
  type FanSearchQuery,
  type MemberListQuery,
} from '@/guider/customers'
import { mailboxes, type CustomerPick, type Person } from '@/guider/messages'
import type { Recipient } from '@/guider/requests'
import type { Found } from '@/lists'

/** Which customers a list contains: members and other customers, or followers of the chain. Without either it is empty. */
export interface Condition {
  memberCondition?: Partial<MemberListQuery>
  fanCondition?: Partial<FanSearchQuery>
}

/** The recipients of a message. */
export interface Audience extends CustomerPick, Condition {
  /** "全选": everybody found by the condition, except `exceptUsers`. Otherwise `users`. */
  isSpeical: boolean
  exceptUsers: Person[]
  selectIndex?: number
}

export function keepAudience({
  isSpeical,
  exceptUsers,
  memberCondition,
  fanCondition,
  selectIndex,
  ...pick
}: Audience) {
  mailboxes.selectPra.set(pick)
  mailboxes.isSpeical.set(isSpeical)
  mailboxes.exceptUsers.set(exceptUsers)
  mailboxes.memberCondition.set(memberCondition)
  mailboxes.fanCondition.set(fanCondition)
  mailboxes.selectIndex.set(selectIndex)
}

/** The recipients of the present message, if they have been chosen. */
export function chosenAudience(): Audience | undefined {
  const pick = mailboxes.selectPra.get()
  return (
    pick && {
      ...pick,
      isSpeical: !!mailboxes.isSpeical.get(),
      exceptUsers: mailboxes.exceptUsers.get() ?? [],
      memberCondition: mailboxes.memberCondition.get(),
      fanCondition: mailboxes.fanCondition.get(),
      selectIndex: mailboxes.selectIndex.get(),
    }
  )
}

interface Part {
  skip: number
  take: number
  signal?: AbortSignal
}

/** One page of the customers that a condition finds. Members are counted in pages from 1, fans in rows. */
export async function findCustomers({ memberCondition, fanCondition }: Condition, { skip, take, signal }: Part) {
  if (!memberCondition && !fanCondition) return { items: [], totalCount: 0 }
  const { items, totalCount = 0 } = fanCondition
    ? await call.post<Found<CustomerRow>>(
        fanListRequest.service,
        fanListRequest.url,
        { ...fanCondition, skipCount: skip, maxResultCount: take },
        { signal },
      )
    : await askMembers({ ...memberCondition, skipCount: Math.floor(skip / take) + 1, maxResultCount: take }, { signal })
  // When pages are numbered, a page may begin with rows that are already loaded.
  return { items: (items ?? []).slice(fanCondition ? 0 : skip % take), totalCount }
}

/** In a row of fans, `id` is the customer's; in all other lists it is the member's. */
export const personOf = ({ id, customerId, memberId, openId, unionId }: CustomerRow, isFan: boolean): Person => ({
  ...(isFan ? { memberId: memberId ?? 0, customerId: id } : { memberId: id, customerId: customerId ?? 0 }),
  ...(openId && { openId }),
  ...(unionId && { unionId }),
})

/** The id by which two rows are recognised as the same customer. */
export type Identity = 'memberId' | 'customerId'
export function keyOf(person: Person, by: Identity) {
  const other = by === 'memberId' ? 'customerId' : 'memberId'
  const known = ([by, other, 'openId'] as const).find((name) => person[name])
  return known ? `${known}${person[known]}` : JSON.stringify(person)
}
/** Removes duplicates; the first row of each customer stays. */
export function eachOnce<T>(rows: T[], keyOfRow: (row: T) => string) {
  const known = new Set<string>()
  return rows.filter((row) => known.size < known.add(keyOfRow(row)).size)
}
/** Groups, segments and members are lists of members; other lists may contain a customer twice. */
export const identityOf = ({ isMember }: Pick<Audience, 'isMember'>): Identity => (isMember ? 'memberId' : 'customerId')

function recipientOf({ memberId, openId, unionId, customerId }: Person): Recipient {
  const named = memberId ? { memberId } : openId ? { openId } : { customerId }
  return unionId ? { ...named, unionId } : named
}

/**
 * The condition of a list of fans, when it has to replace the fans themselves: some have neither of the ids that
 * messages need. It can only stand for the whole list. Messages ignore its range of dates, and would reach everybody
 * outside it, too.
 */
export function conditionInstead({ isSpeical, exceptUsers, fanCondition }: Audience, users: Recipient[]) {
  const hasWindow = fanCondition?.subscribeTimeBegin || fanCondition?.subscribeTimeEnd
  const isWhole = isSpeical && !exceptUsers.length && !hasWindow
  return isWhole && users.some((user) => 'customerId' in user) ? fanCondition : undefined
}

const pageSize = 500

/** All rows that a condition finds, and whether some of them are duplicates. */
async function readOnce(condition: Condition) {
  const first = await findCustomers(condition, { skip: 0, take: pageSize })
  const others = Array.from({ length: Math.ceil(first.totalCount / pageSize) - 1 }, (_, index) =>
    findCustomers(condition, { skip: (index + 1) * pageSize, take: pageSize }),
  )
  const pages = [first, ...(await Promise.all(others))]
  const people = pages.flatMap(({ items }) => items).map((row) => personOf(row, !!condition.fanCondition))
  if (pages.some(({ totalCount }) => totalCount !== people.length)) throw new ServerError('名单在读取时有变化')
  const rows = people.map((person) => JSON.stringify(person))
  return { people, rows: rows.join(), repeats: new Set(rows).size < rows.length }
}

/** Everybody whom a condition finds. Throws when the list can't be read completely: the missing part may contain an exception. */
async function readAll(condition: Condition) {
  const { people, rows, repeats } = await readOnce(condition)
  // When the list changes while it is read, some rows come twice and as many are missing. An unchanged list may also contain duplicates.
  if (repeats && (await readOnce(condition)).rows !== rows) throw new ServerError('名单在读取时有变化')
  return people
}

/** All recipients, each only once. If some fans have no id for messages, `conditionInstead` may replace the list. */
export async function readAudience(audience: Audience): Promise<Recipient[]> {
  const identity = identityOf(audience)
  const exceptKeys = new Set(audience.exceptUsers.map((person) => keyOf(person, identity)))
  const people = audience.isSpeical
    ? (await readAll(audience)).filter((person) => !exceptKeys.has(keyOf(person, identity)))
    : audience.users
  const entries = eachOnce(people, (person) => keyOf(person, identity))
    .map(recipientOf)
    .map((recipient) => [JSON.stringify({ ...recipient, unionId: undefined }), recipient] as const)
  return [...new Map(entries).values()]
}
