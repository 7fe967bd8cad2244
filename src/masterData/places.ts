import { call, type Text } from '@/api'
import { orNothing } from '@/changes'
import { isUndivided, type RecordRow } from '@/records'
import { levels, namesOf } from './areaNames'
import PlaceField from './PlaceField.vue'

/**
 * Province, city and district of a record that keeps the last of them as `adAreaId`, as the fields of `row`. An area that is
 * refused, such as a deleted one, has no names.
 */
export async function loadPlace(row: string, Id: unknown) {
  const ask = () => call.get<{ areaFullPathName?: string } | null>('basicPort', 'AdAreaManagement/Get', { Id })
  const area = Id ? await orNothing(ask(), console.error) : undefined
  const names = area?.areaFullPathName?.split('>') ?? []
  return Object.fromEntries(levels.map(({ name }, level) => [`${row}.${name}`, names[level]?.trim() ?? '']))
}

/**
 * Required if there is a `missing` message, down to the last level that exists. The choice is written into the address `row`.
 * A record with an area of its own, whose addresses may be elsewhere, shows the names of `loadPlace(own, …)`.
 */
export const placeRow = <R extends { ouId: number }>(row: string, missing?: Text, own = row): RecordRow<R> => ({
  kind: 'own',
  label: ['area', '所在地区'],
  field: `${own}.adAreaLevel3`,
  view: PlaceField,
  props: ({ ouId }) => ({ address: row, own, ouId }),
  textOf: (record) => namesOf(record, own).join(' '),
  missing,
  isRequired: (record) => !!missing && !isUndivided(namesOf(record, own).filter(Boolean).at(-1) ?? ''),
})
