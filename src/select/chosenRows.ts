import type { SelectRow } from './kept'

/** What was chosen, as queries want it: the numbers, and for the screen the names in one text. */
export const idsOf = (rows: SelectRow[], field = 'id') => rows.map((row) => Number(row[field]))
export const namesOf = (rows: SelectRow[], field: string) => rows.map((row) => row[field]).join(',')
