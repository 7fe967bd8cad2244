import { storage, stored } from '@/platform'
import { kept } from '@/store'

interface Groups {
  /** The first group's values and database have no prefix: they are older than the separation of groups. Until it signs in again only its code may be known. */
  first: { id?: number; code?: string }
  last?: number
}

/** The groups that have used this device. */
const groups = stored<Groups>('groups', { in: 'local', until: 'removed' })

const plain = (code = '') => code.toLowerCase().replace(/^@|\.com$/g, '')

/** A sale, with the group named by its till or its order. */
interface Sale {
  posLogin?: { groupId?: number }
  order?: { sent?: { sdPosOrderInputDto?: { groupId?: number } } }
}

function belongTo({ first, last }: Groups) {
  groups.set({ first, last })
  const ownerOf = (group?: number) => (group === undefined || group === first.id ? '' : String(group))
  storage.belongTo(ownerOf(last), String(last ?? ''))
  // Before groups were separated, an unfinished sale with a payment was left for whoever signed in next.
  void storage.handOver<Sale>('openSale', '', ({ posLogin, order }) => {
    const group = posLogin?.groupId || order?.sent?.sdPosOrderInputDto?.groupId
    return first.id !== undefined || group === last ? ownerOf(group) : ''
  })
}

/** Switches the device's stored values to this group. */
export function switchToGroup(groupId: number, groupCode?: string) {
  const { first } = groups.get() ?? { first: {} }
  const isFirst = first.id === undefined && (!first.code || plain(first.code) === plain(groupCode))
  belongTo({ first: isFirst ? { id: groupId } : first, last: groupId })
}

/** When a window opens it uses the values of the last group, whether or not somebody is signed in. */
export function restoreGroup() {
  const groupId = kept.USER_INFO.get()?.groupId
  const code = kept.groupCodeInfo.get()
  const storedGroups = groups.get()
  if (storedGroups) belongTo({ first: storedGroups.first, last: groupId ?? storedGroups.last })
  else if (groupId !== undefined) belongTo({ first: { id: groupId }, last: groupId })
  else if (code) belongTo({ first: { code } })
}
