import { stored } from '@/platform'

/** Stored apart from the sale, which isn't stored while it is empty: a member may be registered before any goods. */
const storedName = stored<string>('saleName', { in: 'large', until: 'signOut' })

/** Tells the sale at the till from the one before and the next one, also after a reload. */
export function saleName() {
  if (!storedName.get()) storedName.set(Math.random().toString(36).slice(2))
  return storedName.get()!
}
export const endSaleName = () => storedName.remove()
