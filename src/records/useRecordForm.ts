import { markRaw, nextTick, provide, reactive, toValue, type MaybeRefOrGetter } from 'vue'
import type { Translate } from '@/api'
import { dialogs, toast, usePage } from '@/platform'
import { uploadsOfForm } from '@/files'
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
}

export interface RecordForm<R> {
  record: R
  readonly isEditable: boolean
  isChanged: boolean
  faults: Fault[]
  readonly rows: RecordRow<R>[]
  t: Translate
  change: (fields: Partial<R>) => void
  /** Nothing is wrong and no file on its way. Else the user is told, and sees the first fault at its field. */
  isSound: () => boolean
}

/** A record that is being edited. Leaving it with changes asks first. */
export function useRecordForm<R extends object>({ record, rows, isEditable, t: own, faults }: Rules<R>): RecordForm<R> {
  const t = useRecordTexts(own)
  const pending = new Set<{ areComplete: () => boolean }>()
  provide(uploadsOfForm, { add: (uploads) => pending.add(uploads) })

  const form = reactive({
    record,
    t,
    isChanged: false,
    faults: [] as Fault[],
    get isEditable() {
      return toValue(isEditable)
    },
    get rows() {
      // They are data with functions and components, none of which changes.
      return markRaw(toValue(rows))
    },
    change(fields: Partial<R>) {
      if (!Object.keys(fields).length) return
      Object.assign(form.record, fields)
      form.isChanged = true
      // A fault stays until its field is touched.
      form.faults = form.faults.filter(({ field }) => !(field in fields))
    },
    isSound() {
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
  }) as RecordForm<R>

  usePage().onLeave(() => !form.isChanged || dialogs.discard(t('dataNotSaved', '数据未保存,是否退出')))
  return form
}

/** A record on a page of its own, as a copy that counts once it is confirmed. */
export function useRecordCopy<R extends object>({ answer, ...rules }: Rules<R> & { answer: (record: R) => void }) {
  const { stack } = usePage()
  const form = useRecordForm(rules)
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
