type Fields = Record<string, unknown>

/**
 * Fields with a dot in their name exist only in the form. A row of a list below the record is edited as `contact.phone`,
 * `contact.position` and so on, so that a save can merge each of them with changes by others.
 */
export type FormField = `${string}.${string}`

export const spreadRow = (name: string, row: object): Fields =>
  Object.fromEntries(Object.entries(row).map(([field, value]) => [`${name}.${field}`, value]))

export const gatherRow = (name: string, record: object): Fields =>
  Object.fromEntries(
    Object.entries(record).flatMap(([field, value]) =>
      field.startsWith(`${name}.`) ? [[field.slice(name.length + 1), value]] : [],
    ),
  )

/** Puts the edited row back into the record's list. If a colleague has deleted it meanwhile, it is saved as a new one. */
export function gatherRows<Row extends object>(name: string, record: object, rows: Row[]): object[] {
  const editedRow = gatherRow(name, record)
  const at = rows.findIndex((row) => (row as Fields).id === editedRow.id)
  return at < 0 ? [{ ...editedRow, id: 0 }, ...rows] : rows.map((row, index) => (index === at ? editedRow : row))
}

/**
 * The fields of rows that have meanwhile been replaced by another row, grouped by row. If a colleague has removed the first
 * person, a title that was typed for this person must not be given to the next one.
 */
export const replacedRows = (typedFields: object, presentFields: object): string[][] =>
  Object.entries(typedFields).flatMap(([field, id]) => {
    const [name, ...rest] = field.split('.')
    if (rest.join('.') !== 'id' || !id || id === (presentFields as Fields)[field]) return []
    return [Object.keys({ ...typedFields, ...presentFields }).filter((other) => other.startsWith(`${name}.`))]
  })

/** Only the fields that the record's service knows. */
export const ownFields = (record: object): Fields =>
  Object.fromEntries(Object.entries(record).filter(([field]) => !field.includes('.')))
