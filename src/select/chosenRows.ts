import type { SelectRow } from './kept'

/** The chosen rows as queries need them: a list of ids, and the names in one text. */
export const idsOf = (rows: SelectRow[], field = 'id') => rows.map((row) => Number(row[field]))
export const namesOf = (rows: SelectRow[], field: string) => rows.map((row) => row[field]).join(',')
