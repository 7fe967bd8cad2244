import { computed, watch } from 'vue'
import { usePagedList } from '@/components'
import type { CustomerRow } from '@/guide'
import { toast } from '@/platform'
import { findCustomers, identityOf, personOf, type Audience, type Condition } from './audience'
import { useTickList } from './useTickList'

interface Asked extends Condition {
  isMember: boolean | ''
}

/** A list of customers to tick for a message. `ChooserFrame` shows it. */
export function useChooser(asked: () => Asked) {
  const list = usePagedList<CustomerRow, Asked>({ pageSize: 10, query: asked, fetch: ({ query, ...part }) => findCustomers(query, part) })
  const ticks = useTickList({ total: () => list.total.value, identity: () => identityOf(asked()) })

  // Those ticked one by one stay, so that several can be found by their names. "全选" meant what was asked before.
  watch(() => JSON.stringify(asked()), () => {
    if (!ticks.isSpeical.value) return
    ticks.clear()
    toast('条件变了，全选已取消')
  })
  const condition = ({ memberCondition, fanCondition }: Condition) => JSON.stringify([memberCondition, fanCondition])
  return {
    list, ticks,
    /** Ticks who was chosen before. "全选" counts only for what was asked then. */
    restore(picked: Audience) {
      if (!picked.isSpeical || condition(picked) === condition(asked())) ticks.restore(picked)
    },
    isFan: computed(() => !!asked().fanCondition),
    personOf: (row: CustomerRow) => personOf(row, !!asked().fanCondition),
    audience(): Audience {
      const { isSpeical, users, exceptUsers, count } = ticks
      return { ...asked(), total: count.value, isSpeical: isSpeical.value, users: isSpeical.value ? [] : [...users.values()], exceptUsers: [...exceptUsers.values()] }
    },
  }
}
export type Chooser = ReturnType<typeof useChooser>
