import type { Component } from 'vue'
import type { Text, Translate } from '@/api'
import { isKnownDate, type NumberInputOptions } from '@/common'
import type { UploadService, StoredFile, Viewers } from '@/files'
import type { SelectRequest, SelectRow, TreeSelectRequest } from '@/select'
import type { FormField } from './formFields'

/** A field of the record, or one that exists only in the form: see `formFields.ts`. */
export type FieldOf<R> = (keyof R & string) | FormField

/** The functions of a row get the record as it is now. */
interface Common<R> {
  label: Text
  /** The record's field; for a chosen record the one with its id. */
  field: FieldOf<R>
  isShown?: (record: R) => boolean
  /** Hidden until the user unfolds it; its value is saved all the same. */
  isFolded?: () => boolean
  isRequired?: (record: R) => boolean
  /** Marked as required, but the record can be saved without it. */
  mayWait?: boolean
  isLocked?: (record: R) => boolean
  /** 0 is a valid answer; only needed for a `pick`. */
  takesZero?: boolean
  /** The message when it is missing; by default "… 必填". */
  missing?: Text
  /** Why the value is invalid, if it is. */
  faultOf?: (record: R) => Text | undefined
}

type Request = SelectRequest | TreeSelectRequest
interface Asks<R> {
  /** The field with the name of the chosen record, or a function that returns the name. */
  name: FieldOf<R> | ((record: R, t: Translate) => unknown)
  /** Shown while the field is locked and empty. Explains how the field gets its value. */
  whileLocked?: Text
  /** Returns undefined when there is nothing to choose, after informing the user. */
  request: (record: R, t: Translate) => Request | undefined | Promise<Request | undefined>
}
interface Picked<R> extends Asks<R> {
  kind: 'pick'
  /** Can be changed but not cleared, though it isn't `isRequired`. */
  keeps?: boolean
  /** Other fields to reset when it is cleared, beside its id and name. */
  alsoClears?: object | ((record: R) => object)
  /** The fields that the choice sets or clears. */
  take: (row: SelectRow, record: R) => Partial<R> | Promise<Partial<R>>
}
/** Several records can be chosen. Its request has `multiple`. */
interface PickedSeveral<R> extends Asks<R> {
  kind: 'picks'
  take: (rows: SelectRow[], record: R) => Partial<R> | Promise<Partial<R>>
}

/** Pictures or other files, which the record stores as a list. New ones are saved with the record. */
interface Files<R> {
  kind: 'pictures' | 'files'
  most?: number
  full?: Text
  accept?: string
  /** The service to which files are uploaded, if not the usual one. */
  service?: UploadService<StoredFile>
  /** The entry in the record for an uploaded file. */
  entry?: (stored: StoredFile, record: R) => object
  /** The pages that show the files, if not the usual ones. */
  viewers?: Viewers
  /** Removes a saved file from its service at once, where that doesn't happen with the next save. */
  takeOff?: (file: StoredFile, record: R) => Promise<unknown>
  /** Why a file can't be uploaded, if so. */
  refuses?: (file: File) => Text | undefined
}

/** A row with a component of its own, which gets `row`, `record`, `disabled` and the result of `props`, and emits `change`. */
interface Own<R> {
  kind: 'own'
  /** Missing where the page renders the row itself. */
  view?: Component
  props?: (record: R) => object
  /** The row's value as a text, for users who are shown what a colleague has changed. */
  textOf?: (record: R, t: Translate) => string
}

export interface Area {
  id?: number
  areaName: string
  childItems?: Area[] | null
}
/** Loads the first areas, or those below a given area, since the tree may be loaded step by step. */
export type AreasOf = (id?: number, areaName?: string) => Promise<Area[] | null>

export interface Choice {
  value: string | number | boolean
  text: Text
}

/**
 * One row of a record's page. Province, city and district are stored by their names. An "area" row offers those of an
 * organisation, an "areaNames" row those of the whole tree.
 */
export type RecordRow<R> = Common<R> &
  (
    | {
        kind: 'text'
        long?: boolean
        type?: string
        number?: NumberInputOptions
        /** Characters that can't be typed. */ drops?: RegExp
        placeholder?: Text | ((record: R) => Text | undefined)
      }
    /**
     * `keeps`: the day can be changed but not cleared. `mayClear`: it can be, though it is required for a later step.
     * `asText` returns the chosen "2027-01-05" as the service reads it, if it takes a day and no point in time.
     */
    | { kind: 'date'; min?: () => Date; keeps?: boolean; mayClear?: boolean; asText?: (day: string) => string }
    | { kind: 'switch' }
    | {
        kind: 'choice'
        choices: Choice[] | ((record: R) => Choice[])
        /** Other fields that a choice sets or clears. */ alsoSets?: (value: unknown, record: R) => Partial<R>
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
  // Blanks count as empty.
  if (typeof value === 'string') return !value.trim()
  return value == null || (kind === 'pick' && value === 0 && !takesZero)
}
/** The fields to set when a choice is cleared. A number stays a number, because services refuse a text there. */
export function emptied<R>(row: RecordRow<R> & { kind: 'pick' }, record: R) {
  const isNumber = typeof record[row.field as keyof R] === 'number'
  return {
    ...(typeof row.name === 'string' && { [row.name]: '' }),
    [row.field]: isNumber ? 0 : '',
    ...(typeof row.alsoClears === 'function' ? row.alsoClears(record) : row.alsoClears),
  } as Partial<R>
}
export const shownOf = <R>(rows: RecordRow<R>[], record: R) =>
  rows.filter((row) => (row.isShown?.(record) ?? true) && !row.isFolded?.())

/** The required rows that are still empty. */
export const missingRows = <R extends object>(rows: RecordRow<R>[], record: R) =>
  shownOf(rows, record).filter(
    (row) => !row.mayWait && row.isRequired?.(record) && isEmpty(row, record[row.field as keyof R]),
  )

/** An error in one field. */
export interface Fault {
  field: string
  text: string
  /** The name of a field that is only missing, for a message that lists several. */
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

/** The message for the user: the first error, or a list of all missing fields. */
export function sentenceOf(faults: Fault[], t: Translate) {
  const names = faults.flatMap(({ name }) => name ?? [])
  return faults[0].name ? names.join(',') + t('required', '必填') : faults[0].text
}
