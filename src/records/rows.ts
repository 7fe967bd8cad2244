import type { Text } from '@/bills'
import { GetDateTime, type NumberInputOptions } from '@/common'
import type { SelectRequest, SelectRow } from '@/select'

/** The functions of a row look at the record as it is now. */
interface Common<R> {
  label: Text
  /** Where the record keeps it. Of a picked field, the id. */
  field: string
  isShown?: (record: R) => boolean
  isRequired?: (record: R) => boolean
  isLocked?: (record: R) => boolean
}

interface Picked<R> {
  kind: 'pick'
  /** The field that names what was picked, or what gives its name. */
  name: string | ((record: R) => unknown)
  /** Nothing when there is nothing to choose from, and the user has been told. */
  request: (record: R) => SelectRequest | Promise<SelectRequest | undefined>
  /** What else the choice brings, or takes away. */
  take: (row: SelectRow, record: R) => Partial<R> | Promise<Partial<R>>
}

export interface Area {
  id?: number
  areaName: string
  childItems?: Area[] | null
}
/** Gives the areas, or those below one of them: they may come bit by bit. */
export type AreasOf = (id?: number) => Promise<Area[] | null>

/** One row of a record's page. An "area" is province, city and district, by their numbers or by their names. */
export type RecordRow<R> = Common<R> &
  ({ kind: 'text'; long?: boolean; type?: string; number?: NumberInputOptions } | { kind: 'date'; min?: () => Date } | { kind: 'area' } | { kind: 'areaNames'; areasOf?: AreasOf } | Picked<R>)

function isEmpty<R>({ kind }: RecordRow<R>, value: unknown) {
  if (Array.isArray(value)) return !value.length
  // The years 3000 and 0001 stand for no date.
  if (kind === 'date') return !value || !GetDateTime(value as string)
  return value === '' || value == null || (kind === 'pick' && value === 0)
}

/** The required rows that nobody has filled. */
export const missingRows = <R extends object>(rows: RecordRow<R>[], record: R) =>
  rows.filter((row) => (row.isShown?.(record) ?? true) && row.isRequired?.(record) && isEmpty(row, record[row.field as keyof R]))
