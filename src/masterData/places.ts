import { call, type Text } from '@/api'
import { mayBeDone } from '@/changes'
import { isUndivided, type RecordRow } from '@/records'
import PlaceField from './PlaceField.vue'

export const levels = [0, 1, 2].map((level) => ({
  id: ['proId2', 'cityId2', 'addressId'][level],
  name: `adAreaLevel${level + 1}`,
}))

/**
 * Province, city and district of a record that keeps the last of them as `adAreaId`, as the fields of `row`. An area that is
 * refused, such as a deleted one, has no names.
 */
export async function loadPlace(row: string, Id: unknown) {
  const area = Id
    ? await call
        .get<{ areaFullPathName?: string } | null>('basicPort', 'AdAreaManagement/Get', { Id })
        .catch((error: unknown) => {
          if (mayBeDone(error)) throw error
          console.error(error)
        })
    : undefined
  const names = area?.areaFullPathName?.split('>') ?? []
  return Object.fromEntries(levels.map(({ name }, level) => [`${row}.${name}`, names[level]?.trim() ?? '']))
}

/** The names of a record's own area. One of its addresses may lie elsewhere, so these are never taken from it. */
export const namesOf = (record: object) =>
  levels.map(({ name }) => String((record as Record<string, unknown>)[`place.${name}`] ?? ''))

/**
 * A record needs the fields of `loadPlace('place', …)`; what the user chooses also goes into the address `row`. Required where `missing` says what to tell, down to the last area that there is.
 */
export const placeRow = <R extends { ouId: number }>(
  row: string,
  missing?: Text,
  label: Text = ['area', '所在地区'],
): RecordRow<R> => ({
  kind: 'own',
  label,
  field: 'place.adAreaLevel3',
  view: PlaceField,
  props: ({ ouId }) => ({ address: row, ouId }),
  says: (record) => namesOf(record).join(' '),
  missing,
  isRequired: (record) => !!missing && !isUndivided(namesOf(record).filter(Boolean).at(-1) ?? ''),
})
