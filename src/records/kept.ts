import { storedFamily } from '@/platform'

/** What was being typed into records when their window went, by their kind. */
export const heldRecords = storedFamily<object>('heldRecord:', { in: 'session', until: 'signOut' })
