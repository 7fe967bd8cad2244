import { onScopeDispose, watch } from 'vue'
import { storedFamily } from '@/platform'
import { gatherScans, giveUpScans } from '../goods/scanCache'
import { cachedDataKey } from '../questions/kept'
import type { OpenBill } from '../questions/keys'
import type { Bill } from './kind'

/** The `draft` of a window's new bill, for its reload. Earlier versions had one for all new bills, stored as `true`. */
const drafts = storedFamily<string | true>('newBill:', { in: 'session', until: 'signOut' })
const openDrafts = new Set<string>()

/** Names a new bill. After a reload it has the same name, so that what was entered for it on other pages is found. */
export function nameDraft(bill: OpenBill & Pick<Bill, 'draft'>) {
  const { kind } = bill
  const storedDraft = drafts.of(kind.pageKey)
  const lastDraft = storedDraft.get()
  bill.draft ||= lastDraft === true ? '0' : (lastDraft ?? Math.random().toString(36).slice(2))
  // A draft that was resumed from another window keeps its name from there; a saved bill needs none.
  watch(
    () => (bill.id ? undefined : bill.draft),
    (draft) => storedDraft.set(draft),
    { immediate: true, flush: 'sync' },
  )
  const { draft } = bill
  const isShared = openDrafts.has(draft)
  openDrafts.add(draft)
  onScopeDispose(() => {
    storedDraft.remove()
    if (isShared) return
    openDrafts.delete(draft)
    // By now its scans may belong to a saved bill.
    gatherScans({ kind, id: bill.id, draft })
    // A closed draft is never reopened, and there is only room for the scans of a few bills.
    giveUpScans(cachedDataKey({ kind, id: 0, draft }))
  })
}
