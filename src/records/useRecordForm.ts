import {
  markRaw,
  nextTick,
  onErrorCaptured,
  provide,
  reactive,
  toValue,
  type InjectionKey,
  type MaybeRefOrGetter,
} from 'vue'
import type { Translate } from '@/api'
import {
  differences,
  rebaseChanges,
  isSame,
  merge,
  resolve,
  sentencesOf,
  useSeen,
  useTyped,
  type About,
} from '@/changes'
import { patch } from '@/common'
import { uploadsOfForm } from '@/files'
import { isDrawingError, toast, usePage, cacheJson } from '@/platform'
import { factsOfRows, isSecret } from './facts'
import { replacedRows } from './formFields'
import { faultsOf, sentenceOf, type Fault, type RecordRow } from './rows'
import { useRecordTexts } from './texts'

interface Rules<R> {
  record: R
  rows: MaybeRefOrGetter<RecordRow<R>[]>
  isEditable: MaybeRefOrGetter<boolean>
  /** Identifies the record: see `useTyped`. */
  about: About
  /** The page's own texts. */
  t?: Translate
  /** Errors that the rows don't cover. The first one is shown. */
  faults?: (record: R, t: Translate) => Fault[]
  /** After a reload, loads what the form needs beside the typed record. */
  resume?: (record: R) => unknown
  /** Another page passes the record. After a reload it may pass a newer version, and the user's input is then applied to that. */
  isCopy?: boolean
}

export interface RecordForm<R> {
  record: R
  readonly isEditable: boolean
  isChanged: boolean
  /** Whether the form shows what was typed before a reload, and tells the user so. */
  isTakenUp: boolean
  /** Why there is no record to show. */
  failure?: unknown
  faults: Fault[]
  /** What the user had typed when the record could no longer be changed, in words. */
  unsaved: string[]
  readonly rows: RecordRow<R>[]
  t: Translate
  change: (fields: Partial<R>) => void
  /** The fields in which the record differs from what was shown. */
  changes: () => Partial<R>
  /** Whether the record can be saved: no errors, and no file being uploaded. Otherwise the user sees a message and the first error. */
  isSound: () => boolean
  /**
   * Shows a record, with which later versions are compared and merged. What the user had typed before a reload is applied to
   * it again.
   */
  show: (record: R) => Promise<void>
  /** The record without secrets that the device must not store. */
  withoutSecrets: (record: R) => R
  /** Marks a new record as being sent. Until the answer arrives, only later input counts as a change of the record. */
  sending: () => R
  /**
   * Applies the user's changes to the present record. If a colleague has changed the same fields, the user chooses, or goes
   * back, which returns undefined. `sent` is a new record that turned out to be saved, so only later input counts as a
   * change.
   */
  over: (now: R, sent?: R) => Promise<R | undefined>
  /** Whether a form in a sheet may close. If so, what was typed in it is discarded. */
  mayClose: () => Promise<boolean>
  /** The record as it was last sent without an answer. Some of it may have been saved. */
  readonly tried?: R
  /** The save was refused, so nothing of it was stored. */
  refused: () => void
  /** Identifies the record that is being typed, also after a reload. Each new record gets another value. */
  readonly draft: string
  /** The record has been saved. `sent` is what was sent, `now` what is stored. */
  saved: (sent: R, now: R) => void
  /** Shows the record after an action. The user still has to read the differences. */
  renew: (now: R) => void
  /** Shows the stored record, and beside it what the user has typed, because the record can't be changed any more. */
  giveWay: (now: R) => void
  /**
   * Whether an action that others rely on may be applied to the present record (`now`). First shows the user what has
   * changed. It waits for files that are being uploaded, unless the record is removed.
   */
  accepts: (now: R, action: string, isRemoval?: boolean) => Promise<boolean>
}

/** A copy as JSON would make it. */
const copy = <R>(record: R): R => JSON.parse(JSON.stringify(record))

/** Whether a value is a frozen list, which never changes. */
const isFrozenList = (rows: unknown): rows is object[] =>
  Array.isArray(rows) && rows.length > 0 && Object.isFrozen(rows)
function freezeRows(rows: object[]) {
  rows.forEach(Object.freeze)
  return Object.freeze(rows) as object[]
}

/**
 * A frozen copy of the record. Its rows are stored with each change, but converted to JSON only once. Frozen lists are shared
 * with the record.
 */
function frozenCopy<R extends object>(record: R): R {
  const sharedLists = Object.entries(record).filter(([, rows]) => isFrozenList(rows))
  const copiedRecord = copy({ ...record, ...Object.fromEntries(sharedLists.map(([field]) => [field, undefined])) })
  Object.values(copiedRecord).filter(Array.isArray).flat().forEach(Object.freeze)
  for (const [, rows] of sharedLists) cacheJson(rows)
  return Object.assign(copiedRecord, Object.fromEntries(sharedLists))
}

/** The `draft` of the form around a row. A row that opens another page uses it to distinguish a new record from the next one. */
export const draftOfForm: InjectionKey<() => string> = Symbol('draft')
const newName = () => Math.random().toString(36).slice(2)

/** The values that are stored for a reload. */
interface Held<R> {
  record: R
  /** The fields whose frozen list hasn't changed since it was shown. Such a list is stored only once. */
  same?: (keyof R)[]
  shown: R
  together: string[][]
  tried?: R
  draft: string
}

/**
 * A record that is being edited. A user who leaves it with changes is asked first. `@/changes` explains how changes are kept
 * and merged.
 */
export function useRecordForm<R extends object>({
  record,
  rows,
  isEditable,
  about,
  t: givenT,
  faults,
  resume,
  isCopy,
}: Rules<R>): RecordForm<R> {
  const t = useRecordTexts(givenT)
  /** True when a part of the form can't be rendered, so that the user can't see what would be saved. */
  let isPartial = false
  onErrorCaptured((_error, _instance, info) => {
    isPartial ||= isDrawingError(info)
  })
  const allUploads = new Set<{ areComplete: () => boolean }>()
  provide(uploadsOfForm, { add: (uploads) => allUploads.add(uploads) })
  function hasAllFiles() {
    if ([...allUploads].every((uploads) => uploads.areComplete())) return true
    toast(t('filesFirst', '还有文件没有上传，请等待、重试或放弃'))
    return false
  }

  /** The record as it was shown to the user, and the fields that were set together since then. */
  let shownRecord = copy(record)
  let fieldGroups: string[][] = []
  /** The record as it was last sent without an answer, kept until it is loaded again, since some of it may have been saved. */
  let triedRecord: R | undefined
  let draft = newName()
  provide(draftOfForm, () => draft)
  let waitingEntries: Held<R> | undefined
  /** Whether the entries were typed in this window, and are applied without asking. */
  let hasOwnEntries = false
  const factsOf = (version: R) => factsOfRows(toValue(rows), version, t)
  const seen = useSeen(factsOf)

  function withoutSecrets(record: R): R {
    const secrets = toValue(rows).filter(isSecret)
    return { ...record, ...Object.fromEntries(secrets.map(({ field }) => [field, undefined])) }
  }

  function begin(presentRecord: R) {
    form.record = presentRecord
    shownRecord = frozenCopy(presentRecord)
    fieldGroups = []
    triedRecord = undefined
    form.isChanged = form.isTakenUp = false
    form.faults = []
  }

  /**
   * Applies the typed values to the present record. If a colleague has changed the same fields, the user chooses. Nothing is
   * lost if the user goes back.
   */
  async function applyEntries(entries: Held<R>, presentRecord: R): Promise<Held<R>> {
    const { shown, record: typedRecord } = entries
    const groups = [...entries.together, ...replacedRows(typedRecord, presentRecord)]
    const merged = await resolve({ shown, typed: typedRecord, now: presentRecord, together: groups, factsOf, t })
    return {
      ...entries,
      record: merged ?? merge(shown, typedRecord, presentRecord, groups).record,
      shown: frozenCopy(presentRecord),
    }
  }

  const form = reactive({
    record,
    t,
    isChanged: false,
    isTakenUp: false,
    faults: [] as Fault[],
    unsaved: [] as string[],
    get draft() {
      return draft
    },
    get tried() {
      return triedRecord
    },
    refused() {
      triedRecord = undefined
    },
    get isEditable() {
      return toValue(isEditable)
    },
    get rows() {
      // Rows are data with functions and components that never change.
      return markRaw(toValue(rows))
    },
    change(fields: Partial<R>) {
      const changedFields = Object.keys(fields)
      if (!changedFields.length) return
      patch(form.record, fields)
      form.isChanged = true
      if (changedFields.length > 1 && !fieldGroups.some((group) => isSame(group, changedFields)))
        fieldGroups.push(changedFields)
      // An error stays until its field is changed.
      form.faults = form.faults.filter(({ field }) => !(field in fields))
    },
    changes: () =>
      Object.fromEntries(
        Object.entries(form.record).filter(([field, value]) =>
          field in shownRecord ? !isSame(value, shownRecord[field as keyof R]) : value !== undefined,
        ),
      ) as Partial<R>,
    isSound() {
      if (isPartial) {
        toast(t('partMissing', '有内容没有显示出来，不能保存，请返回后重新打开'))
        return false
      }
      if (!hasAllFiles()) return false
      form.faults = faults?.(form.record, t) ?? faultsOf(toValue(rows), form.record, t)
      if (!form.faults.length) return true
      toast(sentenceOf(form.faults, t))
      void nextTick(() => document.querySelector('.row-fault')?.scrollIntoView?.({ block: 'center' }))
      return false
    },
    async show(presentRecord: R) {
      // The record shown before may have a save without an answer, which must not be mistaken for one of this record.
      draft = newName()
      begin(presentRecord)
      seen.show(presentRecord)
      // Input that can't be applied yet, without a network, waits for the next try.
      hasOwnEntries ||= !!(waitingEntries ??= typed.takeOwn())
      waitingEntries ??= await typed.resume()
      if (!waitingEntries) return
      for (const field of waitingEntries.same ?? [])
        waitingEntries.record[field] = freezeRows(waitingEntries.shown[field] as object[]) as never
      await resume?.(waitingEntries.record)
      // Earlier versions stored fewer fields.
      for (const field of Object.keys(presentRecord) as (keyof R)[])
        if (!(field in waitingEntries.record) && !(field in waitingEntries.shown))
          waitingEntries.record[field] = waitingEntries.shown[field] = presentRecord[field]
      if (isCopy) waitingEntries = await applyEntries(waitingEntries, presentRecord)
      form.record = waitingEntries.record
      ;({ shown: shownRecord, together: fieldGroups, tried: triedRecord, draft } = waitingEntries)
      waitingEntries = undefined
      seen.show(shownRecord)
      form.isChanged = true
      form.isTakenUp = hasOwnEntries
    },
    withoutSecrets,
    sending() {
      fieldGroups = []
      return copy(form.record)
    },
    async over(presentRecord: R, sentRecord?: R) {
      if (sentRecord) shownRecord = triedRecord = sentRecord
      if (triedRecord)
        ({ shown: shownRecord, typed: form.record } = rebaseChanges(
          shownRecord,
          triedRecord,
          copy(form.record),
          presentRecord,
        ))
      const typedRecord = copy(form.record)
      const groups = [...fieldGroups, ...replacedRows(typedRecord, presentRecord)]
      const merged = await resolve({
        shown: shownRecord,
        typed: typedRecord,
        now: presentRecord,
        together: groups,
        factsOf,
        t,
      })
      if (merged) triedRecord = typedRecord
      return merged
    },
    saved(sentRecord: R, presentRecord: R) {
      seen.noteSave({ typed: form.record, sent: sentRecord, now: presentRecord })
      begin(presentRecord)
    },
    renew: begin,
    giveWay(presentRecord: R) {
      form.unsaved = sentencesOf(differences(factsOf(shownRecord), factsOf(form.record)), t)
      begin(presentRecord)
    },
    async mayClose() {
      if (!(await typed.mayReplace())) return false
      form.isChanged = false
      return true
    },
    async accepts(presentRecord: R, action: string, isRemoval = false) {
      if (!isRemoval && !hasAllFiles()) return false
      const isAccepted = await seen.accepts(presentRecord, action, t)
      if (!form.isChanged) begin(presentRecord)
      return isAccepted
    },
  }) as RecordForm<R>

  function heldNow(): Held<R> | undefined {
    if (!form.isChanged) return waitingEntries
    const sameFields = (Object.keys(shownRecord) as (keyof R)[]).filter(
      (field) => isFrozenList(shownRecord[field]) && form.record[field] === shownRecord[field],
    )
    const record = {
      ...withoutSecrets(form.record),
      ...Object.fromEntries(sameFields.map((field) => [field, undefined])),
    }
    return {
      record,
      same: sameFields,
      shown: shownRecord,
      together: fieldGroups,
      tried: triedRecord && withoutSecrets(triedRecord),
      draft,
    }
  }
  // Fields are always replaced, never changed inside, so long lists needn't be compared.
  const typed = useTyped({ held: heldNow, about, t, sign: () => [form.isChanged, { ...form.record }] })
  return form
}

/**
 * A copy of a record on a separate page. The changes apply when the user confirms them. The answer contains only the changes,
 * since the record may have changed on the page below; the whole copy is also passed.
 */
export function useRecordCopy<R extends object>({
  answer,
  ...rules
}: Omit<Rules<R>, 'about' | 'isCopy'> & { answer: (changes: Partial<R>, record: R) => void }) {
  const { stack } = usePage()
  const { id } = rules.record as { id?: number }
  const form = useRecordForm({ ...rules, about: () => String(id || 0), isCopy: true })
  void form.show(rules.record)
  return {
    form,
    async confirm() {
      if (form.isChanged && !form.isSound()) return
      const changes = form.changes()
      if (form.isChanged && Object.keys(changes).length) answer(changes, form.record)
      form.isChanged = false
      await stack.back()
    },
  }
}
