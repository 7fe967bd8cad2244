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
import { differences, goOnFrom, isSame, merge, resolve, sentencesOf, useSeen, useTyped, type About } from '@/changes'
import { uploadsOfForm } from '@/files'
import { isDrawingError, toast, usePage, writeAhead } from '@/platform'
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
const isFirm = (rows: unknown): rows is object[] => Array.isArray(rows) && rows.length > 0 && Object.isFrozen(rows)
function firm(rows: object[]) {
  rows.forEach(Object.freeze)
  return Object.freeze(rows) as object[]
}

/**
 * A frozen copy of the record. Its rows are stored with each change, but converted to JSON only once. Frozen lists are shared
 * with the record.
 */
function firmCopy<R extends object>(record: R): R {
  const shared = Object.entries(record).filter(([, rows]) => isFirm(rows))
  const now = copy({ ...record, ...Object.fromEntries(shared.map(([field]) => [field, undefined])) })
  Object.values(now).filter(Array.isArray).flat().forEach(Object.freeze)
  for (const [, rows] of shared) writeAhead(rows)
  return Object.assign(now, Object.fromEntries(shared))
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
  t: own,
  faults,
  resume,
  isCopy,
}: Rules<R>): RecordForm<R> {
  const t = useRecordTexts(own)
  /** True when a part of the form can't be rendered, so that the user can't see what would be saved. */
  let isPartial = false
  onErrorCaptured((_error, _instance, info) => {
    isPartial ||= isDrawingError(info)
  })
  const pending = new Set<{ areComplete: () => boolean }>()
  provide(uploadsOfForm, { add: (uploads) => pending.add(uploads) })
  function hasAllFiles() {
    if ([...pending].every((uploads) => uploads.areComplete())) return true
    toast(t('filesFirst', '还有文件没有上传，请等待、重试或放弃'))
    return false
  }

  /** The record as it was shown to the user, and the fields that were set together since then. */
  let shown = copy(record)
  let together: string[][] = []
  /** The record as it was last sent without an answer, kept until it is loaded again, since some of it may have been saved. */
  let tried: R | undefined
  let draft = newName()
  provide(draftOfForm, () => draft)
  let waiting: Held<R> | undefined
  /** Whether the entries were typed in this window, and are applied without asking. */
  let hasOwn = false
  const factsOf = (now: R) => factsOfRows(toValue(rows), now, t)
  const seen = useSeen(factsOf)

  function withoutSecrets(record: R): R {
    const secrets = toValue(rows).filter(isSecret)
    return { ...record, ...Object.fromEntries(secrets.map(({ field }) => [field, undefined])) }
  }

  function begin(now: R) {
    form.record = now
    shown = firmCopy(now)
    together = []
    tried = undefined
    form.isChanged = form.isTakenUp = false
    form.faults = []
  }

  /**
   * Applies the typed values to the present record. If a colleague has changed the same fields, the user chooses. Nothing is
   * lost if the user goes back.
   */
  async function laidOver(held: Held<R>, now: R): Promise<Held<R>> {
    const { shown, record: typed } = held
    const sets = [...held.together, ...replacedRows(typed, now)]
    const chosen = await resolve({ shown, typed, now, together: sets, factsOf, t })
    return { ...held, record: chosen ?? merge(shown, typed, now, sets).record, shown: firmCopy(now) }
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
      return tried
    },
    refused() {
      tried = undefined
    },
    get isEditable() {
      return toValue(isEditable)
    },
    get rows() {
      // Rows are data with functions and components that never change.
      return markRaw(toValue(rows))
    },
    change(fields: Partial<R>) {
      const changed = Object.keys(fields)
      if (!changed.length) return
      Object.assign(form.record, fields)
      form.isChanged = true
      if (changed.length > 1 && !together.some((known) => isSame(known, changed))) together.push(changed)
      // An error stays until its field is changed.
      form.faults = form.faults.filter(({ field }) => !(field in fields))
    },
    changes: () =>
      Object.fromEntries(
        Object.entries(form.record).filter(([field, value]) =>
          field in shown ? !isSame(value, shown[field as keyof R]) : value !== undefined,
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
    async show(now: R) {
      // The record shown before may have a save without an answer, which must not be mistaken for one of this record.
      draft = newName()
      begin(now)
      seen.show(now)
      // Input that can't be applied yet, without a network, waits for the next try.
      hasOwn ||= !!(waiting ??= typed.own())
      waiting ??= await typed.resume()
      if (!waiting) return
      for (const field of waiting.same ?? []) waiting.record[field] = firm(waiting.shown[field] as object[]) as never
      await resume?.(waiting.record)
      // Earlier versions stored fewer fields.
      for (const field of Object.keys(now) as (keyof R)[])
        if (!(field in waiting.record) && !(field in waiting.shown))
          waiting.record[field] = waiting.shown[field] = now[field]
      if (isCopy) waiting = await laidOver(waiting, now)
      form.record = waiting.record
      ;({ shown, together, tried, draft } = waiting)
      waiting = undefined
      seen.show(shown)
      form.isChanged = true
      form.isTakenUp = hasOwn
    },
    withoutSecrets,
    sending() {
      together = []
      return copy(form.record)
    },
    async over(now: R, sent?: R) {
      if (sent) shown = tried = sent
      if (tried) ({ shown, typed: form.record } = goOnFrom(shown, tried, copy(form.record), now))
      const typed = copy(form.record)
      const sets = [...together, ...replacedRows(typed, now)]
      const merged = await resolve({ shown, typed, now, together: sets, factsOf, t })
      if (merged) tried = typed
      return merged
    },
    saved(sent: R, now: R) {
      seen.saved({ typed: form.record, sent, now })
      begin(now)
    },
    renew: begin,
    giveWay(now: R) {
      form.unsaved = sentencesOf(differences(factsOf(shown), factsOf(form.record)), t)
      begin(now)
    },
    async mayClose() {
      if (!(await typed.mayReplace())) return false
      form.isChanged = false
      return true
    },
    async accepts(now: R, action: string, isRemoval = false) {
      if (!isRemoval && !hasAllFiles()) return false
      const holds = await seen.accepts(now, action, t)
      if (!form.isChanged) begin(now)
      return holds
    },
  }) as RecordForm<R>

  function heldNow(): Held<R> | undefined {
    if (!form.isChanged) return waiting
    const same = (Object.keys(shown) as (keyof R)[]).filter(
      (field) => isFirm(shown[field]) && form.record[field] === shown[field],
    )
    const record = { ...withoutSecrets(form.record), ...Object.fromEntries(same.map((field) => [field, undefined])) }
    return { record, same, shown, together, tried: tried && withoutSecrets(tried), draft }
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
