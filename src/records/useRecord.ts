import { ref } from 'vue'
import { showError, type Translate } from '@/api'
import { isOpen, refreshSet } from '@/changes'
import { tellFailure } from '@/components'
import { dialogs, toast, usePage, withLoading } from '@/platform'
import type { Fault, RecordRow } from './rows'
import { useCreation } from './useCreation'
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
  /** Nothing where the record is always there. */
  create?: (record: R) => Promise<{ id: number }>
  update: (record: R) => Promise<unknown>
  /** Those that a new one could be taken for, by its code, or by its name where a rule makes the code. */
  alike?: (record: R) => Promise<number[]>
  /** A new one was there already when its save had no answer: what follows from the changes that the user has made since it was `sent`. */
  follow?: (record: R, sent: R) => R
  remove?: (record: R) => Promise<unknown>
  rows: RecordRow<R>[] | (() => RecordRow<R>[])
  /** What keeps it from being saved, where its rows don't say it. */
  faults?: (record: R, t: Translate) => Fault[]
  isEditable?: () => boolean
  t?: Translate
  /** Loads what the form needs beside a record that was typed before a reload. */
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
    resume: kind.resume,
  })
  const { t } = form

  async function load() {
    begin()
    try {
      await kind.prepare?.()
      const record = id.value ? await kind.load(id.value) : kind.blank()
      await form.show(record)
      state.value = 'ready'
      // After a reload he would take it for never sent.
      if (form.isChanged && (form.isTried || creation.last())) toast(texts.open)
    } catch (error) {
      fail(error)
    }
  }
  function begin() {
    state.value = 'loading'
    form.failure = undefined
  }
  function fail(error: unknown) {
    state.value = 'failed'
    form.failure = error
    tellFailure(error)
  }

  function become(created: number) {
    id.value = created
    page.rename({ id: created })
  }

  const texts = {
    doing: t('saving', '保存中'),
    open: t('recordUnanswered', '没有收到保存结果，资料可能已经保存。再次保存时会先核对。'),
  }
  const creation = useCreation(kind, form, texts)

  async function create() {
    const made = await creation.create()
    if (!made) return false
    become(made.result.id)
    await reload(form.record)
    return true
  }

  /** It is saved: a form that can't be shown anew is no longer the record. */
  async function reload(sent: R) {
    state.value = 'failed'
    try {
      form.saved(sent, await kind.load(id.value))
      state.value = 'ready'
    } catch (error) {
      form.isChanged = false
      form.failure = error
      console.error(error)
    }
  }

  async function update(sent?: R) {
    let isOut = false
    try {
      // Somebody else may have saved it since it was loaded.
      const now = copy(await withLoading(texts.doing, () => kind.load(id.value)))
      const merged = await form.over(now, sent)
      if (!merged) return false
      const changed = (sent && kind.follow?.(merged, sent)) ?? merged
      await withLoading(texts.doing, async () => {
        isOut = true
        await kind.update(changed)
        await reload(changed)
      })
      return true
    } catch (error) {
      if (isOut && isOpen(error)) toast(texts.open)
      else {
        form.refused()
        showError(error)
      }
      return false
    }
  }

  async function store() {
    if (id.value) return update()
    const earlier = await creation.settle()
    if (earlier === 'open') return false
    if (earlier === 'missing') return create()
    // What was typed since then is still to be saved.
    become(earlier.result.id)
    return update(earlier.note.record)
  }

  /** Whether a step that can't be taken back may be done to the record: what a colleague has changed is shown first. */
  async function accepts(deed: string) {
    try {
      return await form.accepts(await withLoading(t('loading', '加载中'), () => kind.load(id.value)), deed)
    } catch (error) {
      showError(error)
      return false
    }
  }

  void load()

  return {
    form,
    state,
    id,
    load,

    /** Shows how it stands by now: after a step that was refused, or had no answer. */
    async refresh() {
      begin()
      try {
        form.renew(await kind.load(id.value))
        state.value = 'ready'
      } catch (error) {
        fail(error)
      }
    },
    accepts,

    /** `isStep`: of a longer work, for which it goes out in any case, and whose end is told. */
    async save({ isStep = false, always = isStep }: { isStep?: boolean; always?: boolean } = {}) {
      if (!(form.isChanged || always) || !form.isEditable || !form.isSound()) return false
      if (!(await store())) return false
      refreshSet()
      if (!isStep) toast(t('SaveSuccess', '保存成功'))
      return true
    },

    /** Whether it is gone: the page knows where to go then. */
    async remove(question: string, declined?: string) {
      if (!id.value || !kind.remove) return false
      const deed = t('Delete', '删除')
      if (!(await dialogs.destroy(question, deed))) {
        if (declined) toast(declined)
        return false
      }
      if (!(await accepts(deed))) return false
      try {
        await withLoading(t('PendingDeletion', '删除中'), () => kind.remove!(form.record))
      } catch (error) {
        // Without an answer the list tells whether it is gone.
        if (isOpen(error)) refreshSet()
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
