import { stored } from '@/platform'
import { styleIdOf, type SkcTask, type TaskStyle } from './records'

export interface AuditEntry extends TaskStyle {
  checked: boolean
  checkNote?: string
}
export interface AuditGroup extends Omit<SkcTask, 'pictureUrl'> {
  checked: boolean
  pictureUrl: AuditEntry[]
}

/** The styles that were ticked for an audit, by their tasks. */
export const groupsToAudit = stored<AuditGroup[]>('groupsToAudit', { in: 'session', until: 'signOut' })

/** The body of the audit: every style that is still chosen, in the order in which it is shown. */
export const entriesOf = (groups: AuditGroup[], isPass: boolean) =>
  groups
    .flatMap(({ pictureUrl }) => pictureUrl)
    .filter(({ checked }) => checked)
    .map((entry) => ({ ...entry, skcId: styleIdOf(entry), isPass, checkNote: entry.checkNote ?? '' }))
