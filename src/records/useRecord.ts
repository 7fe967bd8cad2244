import { ref } from 'vue'
import { isUnanswered, showError, type Translate } from '@/api'
import { refreshSet } from '@/lists'
import { dialogs, keepOverReload, toast, usePage, withLoading } from '@/platform'
import { heldRecords } from './kept'
import { goOnFrom, layOver } from './layOver'
import type { Fault, RecordRow } from './rows'
import { useRecordForm } from './useRecordForm'

/** How the back end keeps one kind of record. */
export interface RecordKind<R> {
  /** The record of this page, where its address names it otherwise than by `id`. */
  id?: number
  /** A new one, before anything is typed. */
  blank: () => R
  /** What must be known before any record is shown, such as its properties. */
  prepare?: () => Promise<unknown>
  /** All of a record. It fails when a part of it does: nothing is saved over what was not seen. */
  load: (id: number) => Promise<R>
  create: (record: R) => Promise<{ id: number }>
  update: (record: R) => Promise<unknown>
  /** Those that a new one could be taken for, by its code, or by its name where a rule makes the code. */
  alike: (record: R) => Promise<number[]>
  /** A new one was there already when its save had no answer: what follows from the changes that the user has made since it was `sent`. */
  follow?: (record: R, sent: R) => R
  remove?: (record: R) => Promise<unknown>
  rows: RecordRow<R>[] | (() => RecordRow<R>[])
  /** What keeps it from being saved, where its rows don't say it. */
  faults?: (record: R, t: Translate) => Fault[]
  isEditable?: () => boolean
  t?: Translate
  /** One that takes long to fill in: under this name a reload, or a camera that ends the window behind it, leaves what was typed. */
  heldAs?: string
  /** Loads what the form needs beside such a record. */
  resume?: (record: R) => Promise<unknown>
}

/** As it goes out and comes back. */
const copy = <R>(record: R): R => JSON.parse(JSON.stringify(record))

/** A record on its own page, by the parameter `id`; without one it is new. */
export function useRecord<R extends object>(kind: RecordKind<R>) {
  const page = usePage()
  const id = ref(page.query.number('id') || kind.id || 0)
  const state = ref<'loading' | 'ready' | 'failed'>('loading')
  const form = useRecordForm({
    record: kind.blank(),
    rows: kind.rows,
    faults: kind.faults,
    t: kind.t,
    isEditable: () => state.value === 'ready' && (kind.isEditable?.() ?? true),
  })
  const { t } = form
  /** The record as it was when the user began. */
  let base = copy(form.record)
  /** What was sent as new without an answer, and those that were like it before. */
  let sent: { record: R; others: number[] } | undefined
  /** The record as the user had it when he saved last, until it has been loaded again. */
  let unsure: R | undefined
  /** A save has gone out: without an answer nobody knows whether it was done. */
  let isOut = false

  interface Held {
    id: number
    record: R
    base: R
    sent: typeof sent
    unsure: typeof unsure
  }
  /** What the last window has left waits until the record is there: the next reload may come first. */
  let left: Held | undefined
  const held = () => (form.isChanged ? { id: id.value, record: form.record, base, sent, unsure } : left)
  if (kind.heldAs) left = keepOverReload(heldRecords.of(kind.heldAs), held, { isLong: true }) as Held | undefined

  function show(record: R) {
    form.record = record
    base = copy(record)
    unsure = undefined
    form.isChanged = false
    form.faults = []
    state.value = 'ready'
  }

  /** Once, with what the last window has left. */
  function goOn() {
    if (left?.id === id.value) {
      ;({ base, sent, unsure, record: form.record } = left)
      form.isChanged = true
    }
    left = undefined
  }

  async function load() {
    state.value = 'loading'
    try {
      await kind.prepare?.()
      const record = id.value ? await kind.load(id.value) : kind.blank()
      if (left?.id === id.value) await kind.resume?.(left.record)
      show(record)
      goOn()
    } catch (error) {
      state.value = 'failed'
      showError(error)
    }
  }

  function become(created: number) {
    sent = undefined
    id.value = created
    page.rename({ id: created })
  }

  /** A colleague may have made one like it meanwhile: what each has written in his own words tells them apart. */
  const hasSameWords = (own: R, stored: R) =>
    form.rows.every((row) => {
      const [mine, other] = [own, stored].map((record) =>
        String((record as Record<string, unknown>)[row.field] ?? '').trim(),
      )
      return row.kind !== 'text' || !row.long || !mine || !other || mine === other
    })

  /** Finds the new record that nobody answered for. */
  async function lookForSent() {
    if (!sent) return undefined
    const { record, others } = sent
    for (const found of (await kind.alike(record)).filter((other) => !others.includes(other))) {
      if (!hasSameWords(record, await kind.load(found))) continue
      // What was typed since then is still to be saved.
      base = record
      become(found)
      return record
    }
    sent = undefined
  }

  async function create() {
    const record = copy(form.record)
    const others = await kind.alike(record)
    sent = { record, others }
    isOut = true
    try {
      become((await kind.create(record)).id)
    } catch (error) {
      if (!isUnanswered(error)) sent = undefined
      throw error
    }
  }

  async function store() {
    isOut = false
    const found = await lookForSent()
    // Somebody else may have saved it since it was loaded.
    const stored = id.value ? copy(await kind.load(id.value)) : undefined
    if (stored && unsure) base = goOnFrom(base, unsure, stored)
    unsure = copy(form.record)
    let now = stored && layOver(base, unsure, stored)
    if (now && found) now = kind.follow?.(now, found) ?? now
    isOut = !!now
    await (now ? kind.update(now) : create())
    // A form that can't be shown anew is no longer the record.
    state.value = 'failed'
    show(await kind.load(id.value))
  }

  void load()

  return {
    form,
    state,
    id,
    load,

    /** `isStep`: of a longer work, for which it goes out in any case, and whose end is told. */
    async save({ isStep = false, always = isStep }: { isStep?: boolean; always?: boolean } = {}) {
      if (!(form.isChanged || always) || !form.isEditable || !form.isSound()) return false
      try {
        await withLoading(t('saving', '保存中'), store)
      } catch (error) {
        if (state.value === 'failed') form.isChanged = false
        else if (isOut && isUnanswered(error)) {
          toast(t('recordUnanswered', '没有收到保存结果，资料可能已经保存。再次保存时会先核对。'))
          return false
        } else {
          showError(error)
          return false
        }
      }
      refreshSet()
      if (!isStep) toast(t('SaveSuccess', '保存成功'))
      return true
    },

    /** Whether it is gone: the page knows where to go then. */
    async remove(question: string, declined?: string) {
      if (!id.value || !kind.remove) return false
      if (!(await dialogs.destroy(question, t('Delete', '删除')))) {
        if (declined) toast(declined)
        return false
      }
      try {
        await withLoading(t('PendingDeletion', '删除中'), () => kind.remove!(form.record))
      } catch (error) {
        // Without an answer the list tells whether it is gone.
        if (isUnanswered(error)) refreshSet()
        showError(error)
        return false
      }
      form.isChanged = false
      refreshSet()
      toast(t('deleteSuccess', '删除成功'))
      return true
    },
  }
}
