import type { Text } from '@/api'
import type { PickFilter } from './kind'

interface Creator<Q> {
  /** The fields of the query that hold the users, and their names for the filter sheet. */
  field: keyof Q & string
  names: keyof Q & string
  /** Whether the service identifies a user by number ("user") or by name. */
  as?: 'user' | 'name'
  label?: Text
  isLocked?: PickFilter<Q>['isLocked']
  formatNames?: PickFilter<Q>['formatNames']
  /** Parameters of the request for the users to choose from. */
  params?: Record<string, unknown>
}

/** A filter for the user who created or changed a record. */
export const creatorFilter = <Q extends object>({
  field,
  names,
  as = 'user',
  label = ['CreatedBy', '创建人'],
  isLocked,
  formatNames,
  params,
}: Creator<Q>): PickFilter<Q> => ({
  kind: 'pick',
  key: field,
  label,
  ids: field,
  names,
  formatNames,
  isLocked,
  request: () => ({
    key: field,
    control: 'user',
    title: `选${label[1]}`,
    multiple: true,
    ...(as === 'name' && { selectKey: 'displayName' }),
    params,
  }),
  take: (rows) =>
    ({
      [field]: rows.map(({ id, displayName }) => (as === 'name' ? displayName : id)),
      [names]: rows.map(({ displayName }) => displayName).join(','),
    }) as Partial<Q>,
})
