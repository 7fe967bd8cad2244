import { ref } from 'vue'
import { showError, type Text, type Translate } from '@/api'
import { mayBeDone, refreshSet, type About } from '@/changes'
import { tellFailure } from '@/components'
import { dialogs, toast, usePage, withLoading } from '@/platform'
import type { Fault, RecordRow } from './rows'
import { useCreation } from './useCreation'
import { useRecordForm, type RecordForm } from './useRecordForm'

/** How the back end stores one kind of record. */
export interface RecordKind<R> {
  /** A new, empty record. */
  blank: () => R
  /** Loads what is needed before any record can be shown, such as its properties. */
  prepare?: () => Promise<unknown>
  /** Loads a whole record. It must throw when a part can't be loaded, because a save would otherwise overwrite that part. */
  load: (id: number) => Promise<R>
  /** Missing for records that always exist. Returns "saved" if the service returns no id; in that case the page has to be left. */
  create?: (record: R) => Promise<{ id: number } | 'saved'>
  update: (record: R) => Promise<unknown>
  /** The ids of records with the same code, or with the same name where codes are generated. */
  alike?: (record: R) => Promise<number[]>
  /**
   * Merges what was typed inside a custom field, which can't be compared like the others. `merged` is the record that would
   * be sent, and `typed` is the one on the page. `tried` is an earlier one that got no answer; what was saved of it doesn't
   * count as a colleague's change. Returns the record to send, or undefined when the user goes back.
   */
  settle?: (merged: R, typed: R, t: Translate, tried?: R) => Promise<R | undefined>
  /** Called when a new record was found after a save without an answer. Applies the consequences of the changes since it was `sent`. */
  follow?: (record: R, sent: R) => R
  remove?: (record: R) => Promise<unknown>
  rows: RecordRow<R>[] | (() => RecordRow<R>[])
  /** Errors that prevent saving and aren't covered by the rows. */
  faults?: (record: R, t: Translate) => Fault[]
  /** Whether the record may be changed in its present state. This is also checked after a colleague has changed the record. */
  isEditable?: (record: R) => boolean
  t?: Translate
  /** After a reload, loads what the form needs beside the typed record. */
  resume?: (record: R) => Promise<unknown>
}

/**
 * If the address doesn't contain the record's `id`, the page passes the id itself, and `about`, which identifies what the
 * user types.
 */
type Named = { id?: undefined; about?: undefined } | { id: number | undefined; about: About }

/** A copy as JSON would make it. */
const copy = <R>(record: R): R => JSON.parse(JSON.stringify(record))

/** A record on its own page, by the parameter `id`. Without it the record is new. */
export function useRecord<R extends object>(kind: RecordKind<R> & Named) {
  const page = usePage()
  const id = ref(page.query.number('id') || kind.id || 0)
  const state = ref<'loading' | 'ready' | 'failed'>('loading')
  const form: RecordForm<R> = useRecordForm({
    record: kind.blank(),
    rows: kind.rows,
    faults: kind.faults,
    t: kind.t,
    isEditable: () => state.value === 'ready' && (kind.isEditable?.(form.record) ?? true),
    about: kind.about ?? 'address',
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
      // Otherwise the record would look unsent after a reload.
      if (form.isChanged && (form.tried || creation.last())) toast(t(...texts.open))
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

  function adoptId(newId: number) {
    id.value = newId
    page.rename({ id: newId })
  }

  const texts = {
    doing: ['saving', '保存中'],
    open: ['recordUnanswered', '没有收到保存结果，资料可能已经保存。再次保存时会先核对。'],
  } satisfies Record<string, Text>
  const creation = useCreation(kind, form, texts)

  async function create() {
    const outcome = await creation.create()
    if (!outcome) {
      // The record may have been refused because a colleague has created the same one, which the list below doesn't show yet.
      refreshSet()
      return false
    }
    if (!outcome.result.id) {
      form.isChanged = false
      return true
    }
    adoptId(outcome.result.id)
    await withLoading(t(...texts.doing), () => reload(form.record))
    return true
  }

  /** Loads the saved record again. If that fails, the form no longer shows the present record. */
  async function reload(sentRecord: R) {
    try {
      form.saved(sentRecord, await kind.load(id.value))
    } catch (error) {
      state.value = 'failed'
      form.isChanged = false
      form.failure = error
      console.error(error)
    }
  }

  async function update(sentRecord?: R) {
    let isOut = false
    try {
      // Somebody else may have saved it since it was loaded.
      const presentRecord = copy(await withLoading(t(...texts.doing), () => kind.load(id.value)))
      if (kind.isEditable?.(presentRecord) === false) {
        form.giveWay(presentRecord)
        refreshSet()
        toast(t('auditedMeanwhile', '单据已送审或已审核，不能修改'))
        return false
      }
      const { tried } = form
      const merged = await form.over(presentRecord, sentRecord)
      if (!merged) return false
      const settledRecord = sentRecord || !kind.settle ? merged : await kind.settle(merged, form.record, t, tried)
      if (!settledRecord) {
        form.refused()
        return false
      }
      const recordToSave = (sentRecord && kind.follow?.(settledRecord, sentRecord)) ?? settledRecord
      await withLoading(t(...texts.doing), async () => {
        isOut = true
        await kind.update(recordToSave)
        await reload(recordToSave)
      })
      return true
    } catch (error) {
      if (isOut && mayBeDone(error)) toast(t(...texts.open))
      else {
        form.refused()
        showError(error)
      }
      return false
    }
  }

  async function store() {
    if (id.value) return update()
    const earlierOutcome = await creation.settle()
    if (earlierOutcome === 'open') return false
    if (earlierOutcome === 'missing') return create()
    // Changes that were made meanwhile still have to be saved.
    adoptId(earlierOutcome.result.id)
    return update(earlierOutcome.note.record)
  }

  /** Whether an action that can't be undone may continue. First shows the user what a colleague has changed. */
  async function accepts(action: string, isRemoval = false) {
    try {
      const presentRecord = await withLoading(t('loading', '加载中'), () => kind.load(id.value))
      return await form.accepts(presentRecord, action, isRemoval)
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

    /** Loads the record again: after an action that was refused or had no answer. */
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

    /** `isStep`: the save is part of a longer action. It is sent even without changes, and the action shows its own message. */
    async save({ isStep = false, always = isStep }: { isStep?: boolean; always?: boolean } = {}) {
      if (!(form.isChanged || always) || !form.isEditable || !form.isSound()) return false
      if (!(await store())) return false
      refreshSet()
      if (!isStep) toast(t('SaveSuccess', '保存成功'))
      return true
    },

    /** Returns whether the record is deleted, so that the page can be left. */
    async remove(question: string, declinedText?: string) {
      if (!id.value || !kind.remove) return false
      const action = t('Delete', '删除')
      if (!(await dialogs.destroy(question, action))) {
        if (declinedText) toast(declinedText)
        return false
      }
      if (!(await accepts(action, true))) return false
      try {
        await withLoading(t('PendingDeletion', '删除中'), () => kind.remove!(form.record))
      } catch (error) {
        // Without an answer the list shows whether it still exists.
        if (mayBeDone(error)) refreshSet()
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
