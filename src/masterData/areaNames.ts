/** The three levels of an area: the fields with their ids, and with their names. */
export const levels = [0, 1, 2].map((level) => ({
  id: ['proId2', 'cityId2', 'addressId'][level],
  name: `adAreaLevel${level + 1}`,
}))

export const namesOf = (record: object, row: string) =>
  levels.map(({ name }) => String((record as Record<string, unknown>)[`${row}.${name}`] ?? ''))
