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
export function useChooser(currentCondition: () => Asked) {
  const keyOfRow = (row: CustomerRow) =>
    keyOf(personOf(row, !!currentCondition().fanCondition), identityOf(currentCondition()))
  const list = usePagedList<CustomerRow, Asked>({
    pageSize: 10,
    query: currentCondition,
    keyOf: keyOfRow,
    async fetch({ query, ...part }) {
      const { items, totalCount } = await findCustomers(query, part)
      return { items: eachOnce(items, keyOfRow), totalCount }
    },
  })
  const ticks = useTickList({ total: () => list.total.value, identity: () => identityOf(currentCondition()) })

  // Single ticks stay after a new search, so that several people can be found by name. "全选" only applied to the last search.
  watch(
    () => JSON.stringify(currentCondition()),
    () => {
      if (!ticks.isSpeical.value) return
      ticks.clear()
      toast('条件变了，全选已取消')
    },
  )
  const conditionKey = ({ memberCondition, fanCondition }: Condition) => JSON.stringify([memberCondition, fanCondition])

  const listKey = conditionKey(currentCondition())
  const currentTicks = () => ({
    isSpeical: ticks.isSpeical.value,
    users: [...ticks.users.values()],
    exceptUsers: [...ticks.exceptUsers.values()],
  })
  const storedTicks = ticksInHand.get()
  // "全选" means the customers that the list had found then.
  const usesStoredTicks = storedTicks?.list === listKey && (!storedTicks.isSpeical || storedTicks.asked === listKey)
  if (usesStoredTicks) ticks.restore(storedTicks)
  watch(currentTicks, (now) => ticksInHand.set({ ...now, list: listKey, asked: conditionKey(currentCondition()) }))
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
      if (usesStoredTicks) return
      if (!picked.isSpeical || conditionKey(picked) === conditionKey(currentCondition())) ticks.restore(picked)
    },
    isFan: computed(() => !!currentCondition().fanCondition),
    personOf: (row: CustomerRow) => personOf(row, !!currentCondition().fanCondition),
    /** Passes the recipients on. */
    audience(): Audience {
      ticksInHand.remove()
      return { ...currentCondition(), total: ticks.count.value, ...currentTicks() }
    },
  }
}
export type Chooser = ReturnType<typeof useChooser>
