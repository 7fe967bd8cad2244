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

/** The record's own fields, as its service knows them. */
export const ownFields = (record: object): Fields =>
  Object.fromEntries(Object.entries(record).filter(([field]) => !field.includes('.')))
