import { computed, reactive, ref } from 'vue'
import type { Person } from '@/guider/messages'
import { keyOf, type Identity } from './audience'

/**
 * Ticks on a list that is loaded page by page. After "全选" everybody is ticked, also in later pages, except those who are unticked.
 * Each row only depends on its own tick.
 */
export function useTickList({
  total,
  identity,
}: {
  /** The total number of rows. */ total: () => number
  identity: () => Identity
}) {
  const isSpeical = ref(false)
  const users = reactive(new Map<string, Person>())
  const exceptUsers = reactive(new Map<string, Person>())
  const key = (person: Person) => keyOf(person, identity())
  const marked = () => (isSpeical.value ? exceptUsers : users)

  function clear() {
    isSpeical.value = false
    users.clear()
    exceptUsers.clear()
  }
  return {
    isSpeical,
    users,
    exceptUsers,
    has: (person: Person) => marked().has(key(person)) !== isSpeical.value,
    toggle(person: Person) {
      if (!marked().delete(key(person))) marked().set(key(person), person)
    },
    /** Ticks everybody, or nobody. */
    toggleAll() {
      const wasAll = isSpeical.value
      clear()
      isSpeical.value = !wasAll
    },
    clear,
    count: computed(() => (isSpeical.value ? Math.max(0, total() - exceptUsers.size) : users.size)),
    restore(picked: { isSpeical: boolean; users: Person[]; exceptUsers: Person[] }) {
      clear()
      isSpeical.value = picked.isSpeical
      for (const person of picked.users) users.set(key(person), person)
      for (const person of picked.exceptUsers) exceptUsers.set(key(person), person)
    },
  }
}
