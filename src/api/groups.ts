import { storage, stored } from '@/platform'
import { kept } from '@/store'

interface Groups {
  /** Its values and its database bear no name of a group: they are older than the others'. Until it signs in again it may be known by its code alone. */
  first: { id?: number; code?: string }
  last?: number
}

/** Which groups this device has served. */
const groups = stored<Groups>('groups', { in: 'local', until: 'removed' })

const plain = (code = '') => code.toLowerCase().replace(/^@|\.com$/g, '')

/** A sale, with the group that its till or its order names. */
interface Sale {
  posLogin?: { groupId?: number }
  order?: { sent?: { sdPosOrderInputDto?: { groupId?: number } } }
}

function belongTo({ first, last }: Groups) {
  groups.set({ first, last })
  const ownerOf = (group?: number) => (group === undefined || group === first.id ? '' : String(group))
  storage.belongTo(ownerOf(last), String(last ?? ''))
  // When all groups had one place, a sale with money in it stayed there for whoever came next.
  void storage.handOver<Sale>('openSale', '', ({ posLogin, order }) => {
    const group = posLogin?.groupId || order?.sent?.sdPosOrderInputDto?.groupId
    return first.id !== undefined || group === last ? ownerOf(group) : ''
  })
}

/** What the device keeps is that of this group from now on. */
export function switchToGroup(groupId: number, groupCode?: string) {
  const { first } = groups.get() ?? { first: {} }
  const isFirst = first.id === undefined && (!first.code || plain(first.code) === plain(groupCode))
  belongTo({ first: isFirst ? { id: groupId } : first, last: groupId })
}

/** A window begins with what the last group has, whether or not somebody is signed in. */
export function restoreGroup() {
  const now = kept.USER_INFO.get()?.groupId
  const code = kept.groupCodeInfo.get()
  const known = groups.get()
  if (known) belongTo({ first: known.first, last: now ?? known.last })
  else if (now !== undefined) belongTo({ first: { id: now }, last: now })
  else if (code) belongTo({ first: { code } })
}
