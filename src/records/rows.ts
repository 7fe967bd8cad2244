import type { Component } from 'vue'
import type { Text, Translate } from '@/api'
import { isKnownDate, type NumberInputOptions } from '@/common'
import type { UploadService, StoredFile, Viewers } from '@/files'
import type { SelectRequest, SelectRow, TreeSelectRequest } from '@/select'

/** The functions of a row look at the record as it is now. */
interface Common<R> {
  label: Text
  /** Where the record keeps it. Of a picked field, the id. */
  field: string
  isShown?: (record: R) => boolean
  /** Out of sight until its user unfolds it: the record has it all the same. */
  isFolded?: () => boolean
  isRequired?: (record: R) => boolean
  /** It is marked as required, but no save waits for it. */
  mayWait?: boolean
  isLocked?: (record: R) => boolean
  /** 0 is an answer: a picked field says so itself. */
  takesZero?: boolean
  /** Said when it is missing; without it "… 必填". */
  missing?: Text
  /** What is wrong with what was filled in. */
  faultOf?: (record: R) => Text | undefined
}

type Request = SelectRequest | TreeSelectRequest
interface Asks<R> {
  /** The field that names what was picked, or what gives its name. */
  name: string | ((record: R) => unknown)
  /** How it is filled while it is locked: said as long as it is empty. */
  whileLocked?: Text
  /** Nothing when there is nothing to choose from, and the user has been told. */
  request: (record: R, t: Translate) => Request | undefined | Promise<Request | undefined>
}
interface Picked<R> extends Asks<R> {
  kind: 'pick'
  /** It can be changed, but not taken away, though it isn't `isRequired`. */
  keeps?: boolean
  /** What goes with it when it is taken away, beside its field and its name. */
  brought?: object | ((record: R) => object)
  /** What else the choice brings, or takes away. */
  take: (row: SelectRow, record: R) => Partial<R> | Promise<Partial<R>>
}
/** Several may be picked: its request has `multiple`. */
interface PickedSeveral<R> extends Asks<R> {
  kind: 'picks'
  take: (rows: SelectRow[], record: R) => Partial<R> | Promise<Partial<R>>
}

/** Pictures or other files, which the record keeps as a list. What is added counts with its next save. */
interface Files<R> {
  kind: 'pictures' | 'files'
  most?: number
  full?: Text
  accept?: string
  /** Where they go, unless to the usual services. */
  service?: UploadService<StoredFile>
  /** What the record keeps of one that has gone up. */
  entry?: (stored: StoredFile, record: R) => object
  /** The pages that show them, if not the usual ones. */
  viewers?: Viewers
  /** Takes a saved one off at its service at once, where that is not for the next save to do. */
  takeOff?: (file: StoredFile, record: R) => Promise<unknown>
  /** What is wrong with a file, before it goes up. */
  refuses?: (file: File) => Text | undefined
}

/** A row with a control of its own: it gets `row`, `record`, `disabled` and what `props` says, and tells `change`. */
interface Own<R> {
  kind: 'own'
  /** Nothing where the page draws it by itself. */
  view?: Component
  props?: (record: R) => object
  /** What it shows, in words: for who has to know what a colleague has changed there. */
  says?: (record: R, t: Translate) => string
}

export interface Area {
  id?: number
  areaName: string
  childItems?: Area[] | null
}
/** Gives the areas, or those below one of them: they may come bit by bit. */
export type AreasOf = (id?: number) => Promise<Area[] | null>

export interface Choice {
  value: string | number | boolean
  text: Text
}

/** One row of a record's page. An "area" is province, city and district, by their numbers or by their names. */
export type RecordRow<R> = Common<R> &
  (
    | {
        kind: 'text'
        long?: boolean
        type?: string
        number?: NumberInputOptions
        /** What can't be typed. */ drops?: RegExp
        placeholder?: Text | ((record: R) => Text | undefined)
      }
    /** `keeps`: the day can be changed, but not taken away. */
    | { kind: 'date'; min?: () => Date; keeps?: boolean }
    | { kind: 'switch' }
    | {
        kind: 'choice'
        choices: Choice[] | ((record: R) => Choice[])
        /** What another choice brings, or takes away. */ brings?: (value: unknown, record: R) => Partial<R>
      }
    | { kind: 'area' }
    | { kind: 'areaNames'; areasOf?: AreasOf }
    | Picked<R>
    | PickedSeveral<R>
    | Files<R>
    | Own<R>
  )

export function isEmpty<R>({ kind, takesZero }: RecordRow<R>, value: unknown) {
  if (Array.isArray(value)) return !value.length
  if (kind === 'date') return !isKnownDate(value as string)
  // Blanks are no name.
  if (typeof value === 'string') return !value.trim()
  return value == null || (kind === 'pick' && value === 0 && !takesZero)
}
/** The record's fields once a choice is taken back. */
export function emptied<R>(row: RecordRow<R> & { kind: 'pick' }, record: R) {
  const isNumber = !row.takesZero && typeof record[row.field as keyof R] === 'number'
  return {
    ...(typeof row.name === 'string' && { [row.name]: '' }),
    [row.field]: isNumber ? 0 : '',
    ...(typeof row.brought === 'function' ? row.brought(record) : row.brought),
  } as Partial<R>
}
export const shownOf = <R>(rows: RecordRow<R>[], record: R) =>
  rows.filter((row) => (row.isShown?.(record) ?? true) && !row.isFolded?.())

/** The required rows that nobody has filled. */
export const missingRows = <R extends object>(rows: RecordRow<R>[], record: R) =>
  shownOf(rows, record).filter(
    (row) => !row.mayWait && row.isRequired?.(record) && isEmpty(row, record[row.field as keyof R]),
  )

/** What is wrong with one field. */
export interface Fault {
  field: string
  text: string
  /** Of a field that is only missing: its name, for a sentence that lists several. */
  name?: string
}

export function faultsOf<R extends object>(rows: RecordRow<R>[], record: R, t: Translate): Fault[] {
  const missing = new Set(missingRows(rows, record))
  return shownOf(rows, record).flatMap((row): Fault[] => {
    const { field } = row
    if (missing.has(row))
      return [
        row.missing
          ? { field, text: t(...row.missing) }
          : { field, text: t('required', '必填'), name: t(...row.label) },
      ]
    const fault = row.faultOf?.(record)
    return fault ? [{ field, text: t(...fault) }] : []
  })
}

/** What the user hears at once: the first fault, or all fields that are only missing. */
export function sentenceOf(faults: Fault[], t: Translate) {
  const names = faults.flatMap(({ name }) => name ?? [])
  return faults[0].name ? names.join(',') + t('required', '必填') : faults[0].text
}
