import { call, type Text } from '@/api'
import { isUndivided, type RecordRow } from '@/records'
import PlaceField from './PlaceField.vue'

export const levels = [0, 1, 2].map((level) => ({
  id: ['proId2', 'cityId2', 'addressId'][level],
  name: `adAreaLevel${level + 1}`,
}))

/** Province, city and district of a record that keeps the last of them as `adAreaId`. `row` names the address that has them too. */
export async function loadPlace(row: string, Id: unknown) {
  const area = Id
    ? await call.get<{ areaFullPathName?: string } | null>('basicPort', 'AdAreaManagement/Get', { Id })
    : undefined
  const names = area?.areaFullPathName?.split('>') ?? []
  return Object.fromEntries(levels.map(({ name }, level) => [`${row}.${name}`, names[level]?.trim() ?? '']))
}

const namesOf = (record: object, row: string) =>
  levels.map(({ name }) => String((record as Record<string, unknown>)[`${row}.${name}`] ?? ''))

/** Required where `missing` says what to tell, down to the last area that there is. */
export const placeRow = <R extends { ouId: number }>(
  row: string,
  missing?: Text,
  label: Text = ['area', '所在地区'],
): RecordRow<R> => ({
  kind: 'own',
  label,
  field: `${row}.adAreaLevel3`,
  view: PlaceField,
  props: ({ ouId }) => ({ address: row, ouId }),
  says: (record) => namesOf(record, row).join(' '),
  missing,
  isRequired: (record) => !!missing && !isUndivided(namesOf(record, row).filter(Boolean).at(-1) ?? ''),
})
