import { computed, ref, shallowRef } from 'vue'
import { ServerError, type Translate } from '@/api'
import { reviewLog, type ReviewStep } from '@/bills/review'
import { useSeen } from '@/changes'
import { patch } from '@/common'
import { tellFailure } from '@/components'
import { usePage } from '@/platform'
import { useRecordForm, type RecordForm } from '@/records'
import { feedbackRows, isOpenAt, type Arrival, type Feedback } from './feedback'
import { goodsOf, lastFeedback, listedFeedback, requestOf, type ArrivedGoods, type RequestDocument } from './requests'

export const keyOf = ({ skuId, screenId }: ArrivedGoods) => `${skuId} ${screenId || 0}`
export const specOf = ({ specValueName, screenName }: ArrivedGoods) =>
  [specValueName, screenName].filter(Boolean).join(' ')
const qtyOf = ({ inQty, qty }: ArrivedGoods) => String(inQty ?? qty ?? '')

const blank = ({ invCode, sBillNo }: Arrival): Feedback => ({
  id: 0,
  invCode,
  sbillCode: sBillNo,
  signedStatus: 0,
  feedback: '',
  attachList: [],
})
export const whole = (record: Feedback): Feedback => ({
  ...record,
  attachList: record.attachList ?? [],
  feedback: record.feedback ?? '',
})

/** The goods that have come for a request, and the feedback on them: all that the page shows. */
export function useArrival(t: Translate) {
  const { query } = usePage()
  /** The arrival. A message only names its request. */
  const row = ref({ sBillNo: query.text('id'), ...query.json<Arrival>('data') } as Arrival)
  const mayBeNew = !Number(query.text('isPage')) && !!row.value.invCode
  const isNew = ref(mayBeNew)
  const state = ref<'loading' | 'ready' | 'failed'>('loading')
  const document = shallowRef<RequestDocument>()
  const goods = shallowRef<ArrivedGoods[]>([])
  const log = shallowRef<ReviewStep[]>([])
  const status = computed(() => row.value.checkStatus)
  const isOpen = () => isOpenAt(status.value)
  const form: RecordForm<Feedback> = useRecordForm({
    record: blank(row.value),
    rows: feedbackRows,
    about: 'address',
    isEditable: () => state.value === 'ready' && isOpen() && !form.record.isApart,
    t,
  })
  const seenGoods = useSeen<ArrivedGoods[]>((lines) =>
    lines.map((line) => ({
      key: keyOf(line),
      label: `${line.productName} ${specOf(line)}`.trim(),
      text: qtyOf(line),
    })),
  )

  /** Finds the feedback on this arrival. The last one for its request may be about another part of it. */
  async function find() {
    const last = await lastFeedback(row.value)
    if (last && !row.value.invCode) patch(row.value, { ...last, sBillNo: last.sbillCode })
    return last?.invCode === row.value.invCode ? last : listedFeedback(row.value)
  }

  /** Loads and shows the feedback. */
  async function load(show: (feedback: Feedback) => unknown) {
    state.value = 'loading'
    try {
      const feedback = await find()
      ;[document.value, goods.value] = await Promise.all([requestOf(row.value), goodsOf(row.value.invCode)])
      // Feedback that the user hasn't seen must not be overwritten.
      if (!feedback && !mayBeNew) throw new ServerError(t('feedbackMissing', '没有找到这张签收反馈单'))
      isNew.value = !feedback
      if (feedback) row.value = { ...row.value, checkStatus: feedback.checkStatus }
      await show(whole(feedback ?? blank(row.value)))
      state.value = 'ready'
      if (feedback?.id)
        log.value = await reviewLog({ id: feedback.id, kind: { pageKey: 'signForFeedback' } }, { quiet: true }).catch(
          () => [],
        )
    } catch (error) {
      form.failure = error
      tellFailure(error)
      state.value = 'failed'
    }
  }

  return {
    row,
    form,
    state,
    document,
    goods,
    seenGoods,
    log,
    status,
    isNew,
    isOpen,
    find,
    load,
    open: () =>
      load((feedback) => {
        seenGoods.show(goods.value)
        return form.show(feedback)
      }),
  }
}
