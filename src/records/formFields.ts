type Fields = Record<string, unknown>

/*
 * Fields with a dot in their name belong to the form alone. A row of a list below the record is edited as `contact.phone`,
 * `contact.position` …, and so a save can lay each of them over what others have changed.
 */

export const spreadRow = (name: string, row: object): Fields =>
  Object.fromEntries(Object.entries(row).map(([field, value]) => [`${name}.${field}`, value]))

export const gatherRow = (name: string, record: object): Fields =>
  Object.fromEntries(
    Object.entries(record).flatMap(([field, value]) =>
      field.startsWith(`${name}.`) ? [[field.slice(name.length + 1), value]] : [],
    ),
  )

/** The list below the record, with the row that its form shows. One that somebody has taken off meanwhile goes out as a new one. */
export function gatherRows<Row extends object>(name: string, record: object, rows: Row[]): object[] {
  const own = gatherRow(name, record)
  const at = rows.findIndex((row) => (row as Fields).id === own.id)
  return at < 0 ? [{ ...own, id: 0 }, ...rows] : rows.map((row, index) => (index === at ? own : row))
}

/**
 * The fields of rows that are others by now, each as a set: a title that was typed for one person must not go to the next
 * when a colleague removes her.
 */
export const replacedRows = (typed: object, now: object): string[][] =>
  Object.entries(typed).flatMap(([field, id]) => {
    const [name, ...rest] = field.split('.')
    if (rest.join('.') !== 'id' || !id || id === (now as Fields)[field]) return []
    return [Object.keys({ ...typed, ...now }).filter((other) => other.startsWith(`${name}.`))]
  })

/** The record's own fields, as its service knows them. */
export const ownFields = (record: object): Fields =>
  Object.fromEntries(Object.entries(record).filter(([field]) => !field.includes('.')))
