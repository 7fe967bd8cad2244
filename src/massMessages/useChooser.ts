import { computed, nextTick, onScopeDispose, watch } from 'vue'
import { usePagedList } from '@/components'
import type { CustomerRow } from '@/guider/customers'
import type { Person } from '@/guider/messages'
import { events, stored, toast } from '@/platform'
import { eachOnce, findCustomers, identityOf, keyOf, personOf, type Audience, type Condition } from './audience'
import { useTickList } from './useTickList'

interface Asked extends Condition {
  isMember: boolean | ''
}

/** The ticks of the present list, stored until they are passed on: a phone that is short of memory may reload the page. */
const ticksInHand = stored<{ list: string; asked: string; isSpeical: boolean; users: Person[]; exceptUsers: Person[] }>(
  'ticksInHand',
  { in: 'session', until: 'signOut' },
)

/** A list of customers to tick for a message. `ChooserFrame` shows it. */
export function useChooser(asked: () => Asked) {
  const keyOfRow = (row: CustomerRow) => keyOf(personOf(row, !!asked().fanCondition), identityOf(asked()))
  const list = usePagedList<CustomerRow, Asked>({
    pageSize: 10,
    query: asked,
    keyOf: keyOfRow,
    async fetch({ query, ...part }) {
      const { items, totalCount } = await findCustomers(query, part)
      return { items: eachOnce(items, keyOfRow), totalCount }
    },
  })
  const ticks = useTickList({ total: () => list.total.value, identity: () => identityOf(asked()) })

  // Single ticks stay after a new search, so that several people can be found by name. "全选" only applied to the last search.
  watch(
    () => JSON.stringify(asked()),
    () => {
      if (!ticks.isSpeical.value) return
      ticks.clear()
      toast('条件变了，全选已取消')
    },
  )
  const condition = ({ memberCondition, fanCondition }: Condition) => JSON.stringify([memberCondition, fanCondition])

  const name = condition(asked())
  const inHand = () => ({
    isSpeical: ticks.isSpeical.value,
    users: [...ticks.users.values()],
    exceptUsers: [...ticks.exceptUsers.values()],
  })
  const left = ticksInHand.get()
  // "全选" means the customers that the list had found then.
  const isBegunAnew = left?.list === name && (!left.isSpeical || left.asked === name)
  if (isBegunAnew) ticks.restore(left)
  watch(inHand, (now) => ticksInHand.set({ ...now, list: name, asked: condition(asked()) }))
  onScopeDispose(ticksInHand.remove)
  // The message was sent to the ticked customers. Items that weren't sent still have their own recipients.
  events.on('sentToMany', () => {
    ticks.clear()
    void nextTick(ticksInHand.remove)
  })

  return {
    list,
    ticks,
    /** Restores an earlier choice. "全选" is only restored for the same search. */
    restore(picked: Audience) {
      if (isBegunAnew) return
      if (!picked.isSpeical || condition(picked) === condition(asked())) ticks.restore(picked)
    },
    isFan: computed(() => !!asked().fanCondition),
    personOf: (row: CustomerRow) => personOf(row, !!asked().fanCondition),
    /** Passes the recipients on. */
    audience(): Audience {
      ticksInHand.remove()
      return { ...asked(), total: ticks.count.value, ...inHand() }
    },
  }
}
export type Chooser = ReturnType<typeof useChooser>
