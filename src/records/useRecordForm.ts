import { markRaw, nextTick, onErrorCaptured, provide, reactive, toValue, type MaybeRefOrGetter } from 'vue'
import type { Translate } from '@/api'
import { goOnFrom, isSame, resolve, useSeen, useTyped } from '@/changes'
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
  /** The page's own texts. */
  t?: Translate
  /** What is wrong with the record, where its rows don't say it. The first fault is told. */
  faults?: (record: R, t: Translate) => Fault[]
  /** Loads what the form needs beside a record that was typed before a reload. */
  resume?: (record: R) => unknown
}

export interface RecordForm<R> {
  record: R
  readonly isEditable: boolean
  isChanged: boolean
  /** Why there is no record to show. */
  failure?: unknown
  faults: Fault[]
  readonly rows: RecordRow<R>[]
  t: Translate
  change: (fields: Partial<R>) => void
  /** Nothing is wrong and no file on its way. Else the user is told, and sees the first fault at its field. */
  isSound: () => boolean
  /**
   * Shows a record: what is compared and merged later begins with it. What was typed into it before a reload stands on top
   * of it again.
   */
  show: (record: R) => Promise<void>
  /** What a device may keep of a record. */
  withoutSecrets: (record: R) => R
  /** A new record as it goes out. Until its answer comes, only what is typed from now on is a change of it. */
  sending: () => R
  /**
   * What he has changed, over what the record is by now. Where a colleague has changed the same he chooses, or goes back:
   * then it is nothing. `sent` is a new record that turned out to be saved: only what was typed since then is a change.
   */
  over: (now: R, sent?: R) => Promise<R | undefined>
  /** For a form in a sheet: whether it may close. What is typed there is given up then. */
  mayClose: () => Promise<boolean>
  /** What he has typed was sent once, and nobody has answered. */
  readonly isTried: boolean
  /** It was refused: nothing of it is there. */
  refused: () => void
  /** Names what is being typed, over a reload too: another new record has another name. */
  readonly draft: string
  /** His record was `sent` and is there `now`. */
  saved: (sent: R, now: R) => void
  /** Shows how the record is by now, behind a step: what differs there he still has to read. */
  renew: (now: R) => void
  /** Whether a step that others rely on may be done to the record as it is `now`: what he hasn't read he is shown first. */
  accepts: (now: R, deed: string) => Promise<boolean>
}

/** As it goes out and comes back. */
const copy = <R>(record: R): R => JSON.parse(JSON.stringify(record))

/** Rows that never change, however many there are. */
const isFirm = (rows: unknown): rows is object[] => Array.isArray(rows) && rows.length > 0 && Object.isFrozen(rows)
function firm(rows: object[]) {
  rows.forEach(Object.freeze)
  return Object.freeze(rows) as object[]
}

/**
 * A copy that stays as it is: the text of its rows, which is kept with each change, is written once. Firm rows are shared
 * with the record.
 */
function firmCopy<R extends object>(record: R): R {
  const shared = Object.entries(record).filter(([, rows]) => isFirm(rows))
  const now = copy({ ...record, ...Object.fromEntries(shared.map(([field]) => [field, undefined])) })
  Object.values(now).filter(Array.isArray).flat().forEach(Object.freeze)
  for (const [, rows] of shared) writeAhead(rows)
  return Object.assign(now, Object.fromEntries(shared))
}

const newName = () => Math.random().toString(36).slice(2)

/** What outlives a reload. */
interface Held<R> {
  record: R
  /** Its fields with firm rows that are still those that were shown: there they stand once. */
  same?: (keyof R)[]
  shown: R
  together: string[][]
  tried?: R
  draft: string
}

/** A record that is being edited. Leaving it with changes asks first; `@/changes` has what else a form promises. */
export function useRecordForm<R extends object>({
  record,
  rows,
  isEditable,
  t: own,
  faults,
  resume,
}: Rules<R>): RecordForm<R> {
  const t = useRecordTexts(own)
  /** A part of it can't be seen: nobody knows what he would save. */
  let isPartial = false
  onErrorCaptured((_error, _instance, info) => {
    isPartial ||= isDrawingError(info)
  })
  const pending = new Set<{ areComplete: () => boolean }>()
  provide(uploadsOfForm, { add: (uploads) => pending.add(uploads) })

  /** The record as its user was shown it, and the fields that he has set together since. */
  let shown = copy(record)
  let together: string[][] = []
  /** As he had it when he saved last, until it has been shown again: without an answer some of it may be there. */
  let tried: R | undefined
  let draft = newName()
  let waiting: Held<R> | undefined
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
    form.isChanged = false
    form.faults = []
  }

  const form = reactive({
    record,
    t,
    isChanged: false,
    faults: [] as Fault[],
    get draft() {
      return draft
    },
    get isTried() {
      return !!tried
    },
    refused() {
      tried = undefined
    },
    get isEditable() {
      return toValue(isEditable)
    },
    get rows() {
      // They are data with functions and components, none of which changes.
      return markRaw(toValue(rows))
    },
    change(fields: Partial<R>) {
      const changed = Object.keys(fields)
      if (!changed.length) return
      Object.assign(form.record, fields)
      form.isChanged = true
      if (changed.length > 1 && !together.some((known) => isSame(known, changed))) together.push(changed)
      // A fault stays until its field is touched.
      form.faults = form.faults.filter(({ field }) => !(field in fields))
    },
    isSound() {
      if (isPartial) {
        toast(t('partMissing', '有内容没有显示出来，不能保存，请返回后重新打开'))
        return false
      }
      if (![...pending].every((uploads) => uploads.areComplete())) {
        toast(t('filesFirst', '还有文件没有上传，请等待、重试或放弃'))
        return false
      }
      form.faults = faults?.(form.record, t) ?? faultsOf(toValue(rows), form.record, t)
      if (!form.faults.length) return true
      toast(sentenceOf(form.faults, t))
      void nextTick(() => document.querySelector('.row-fault')?.scrollIntoView?.({ block: 'center' }))
      return false
    },
    async show(now: R) {
      begin(now)
      seen.show(now)
      // What a page can't take yet, without a network, waits for its next try.
      waiting ??= await typed.resume()
      if (!waiting) return
      for (const field of waiting.same ?? []) waiting.record[field] = firm(waiting.shown[field] as object[]) as never
      await resume?.(waiting.record)
      form.record = waiting.record
      ;({ shown, together, tried, draft } = waiting)
      waiting = undefined
      seen.show(shown)
      form.isChanged = true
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
    async mayClose() {
      if (!(await typed.mayReplace())) return false
      form.isChanged = false
      return true
    },
    async accepts(now: R, deed: string) {
      const holds = await seen.accepts(now, deed, t)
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
  // Fields are replaced, never changed inside: thousands of lines behind one need no look.
  const typed = useTyped({ held: heldNow, t, sign: () => [form.isChanged, { ...form.record }] })
  return form
}

/** A record on a page of its own, as a copy that counts once it is confirmed. */
export function useRecordCopy<R extends object>({ answer, ...rules }: Rules<R> & { answer: (record: R) => void }) {
  const { stack } = usePage()
  const form = useRecordForm(rules)
  void form.show(rules.record)
  return {
    form,
    async confirm() {
      if (form.isChanged && !form.isSound()) return
      if (form.isChanged) answer(form.record)
      form.isChanged = false
      await stack.back()
    },
  }
}
