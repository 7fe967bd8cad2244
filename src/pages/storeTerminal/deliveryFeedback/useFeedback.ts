import { shallowRef } from 'vue'
import { call, ServerError, showError } from '@/api'
import { isSame, refreshSet, useAttempt } from '@/changes'
import { toast, withLoading } from '@/platform'
import { useStoreTexts } from '@/storeTerminal'
import { mayChange, signed, type Feedback } from './feedback'
import { goodsOf, path, saveFeedback } from './requests'
import { useArrival, whole } from './useArrival'

/** The user's own comments on an arrival, without a colleague's. */
const commentsOf = ({ signedStatus, feedback, attachList }: Feedback) => ({
  signedStatus,
  feedback: feedback ?? '',
  photos: (attachList ?? []).map(({ fileUrl }) => fileUrl),
})

/** A shop signs for the delivered part of a request: normally, or with a list of problems. */
export function useFeedback() {
  const t = useStoreTexts()
  const arrival = useArrival(t)
  const { row, form, state, goods, document, find, load } = arrival
  /** The user's own comments, when a colleague has signed first. */
  const unsavedFeedback = shallowRef<Feedback>()
  void arrival.open()

  const saveAs = (method: 'CreateOrder' | 'UpdateOrder', record: Feedback) =>
    saveFeedback(method, record, row.value, document.value!, t)
  const creation = useAttempt<Feedback, boolean>({
    name: () => `feedback:${row.value.invCode}`,
    async find(sentFeedback) {
      const storedFeedback = await find()
      const isOwn = storedFeedback?.isApart
        ? Number(storedFeedback.signedStatus) === sentFeedback.signedStatus
        : !!storedFeedback && isSame(commentsOf(storedFeedback), commentsOf(sentFeedback))
      return isOwn ? { result: true } : 'missing'
    },
    t,
  })

  /**
   * Called when a colleague has signed first. The colleague's signature counts and is shown, with the user's own
   * comments beside it.
   */
  async function giveWay() {
    unsavedFeedback.value = form.record
    refreshSet()
    await load(form.renew)
    toast(t('signedByOther', '同事已签收，您填写的内容没有保存'))
  }

  /** Shows what was saved. */
  function showSaved(sentFeedback: Feedback) {
    toast(t('SaveSuccess', '保存成功'))
    refreshSet()
    return load((feedback) => form.saved(sentFeedback, feedback))
  }

  /**
   * Saves the feedback. Each arrival has only one, so if a colleague has created it meanwhile, that feedback is
   * changed.
   */
  async function store() {
    const earlierAttempt = await creation.settle()
    if (earlierAttempt === 'open') return
    const saving = t('saving', '保存中')
    let feedbackToSave = form.record
    try {
      const storedFeedback = await withLoading(saving, find)
      if (storedFeedback && !mayChange(storedFeedback)) {
        const isSaved =
          earlierAttempt !== 'missing' && isSame(commentsOf(earlierAttempt.note), commentsOf(feedbackToSave))
        return await (isSaved ? showSaved(feedbackToSave) : giveWay())
      }
      if (storedFeedback) {
        const merged = await form.over(
          whole(storedFeedback),
          earlierAttempt === 'missing' ? undefined : earlierAttempt.note,
        )
        if (!merged) return
        feedbackToSave = merged
        await withLoading(saving, () => saveAs('UpdateOrder', feedbackToSave))
      } else if (!(await creation.send(form.sending, (record) => saveAs('CreateOrder', record)))) return
    } catch (error) {
      const storedFeedback = await find().catch(() => undefined)
      return storedFeedback && !mayChange(storedFeedback) ? giveWay() : showError(error)
    }
    await showSaved(feedbackToSave)
  }

  /** Shows the user what has changed in the arrival and its comments, before it is signed. Returns whether to go on. */
  async function isRead() {
    const step = t('Submit', '提交')
    const [storedFeedback, lines] = await withLoading(t('loading', '加载中'), () =>
      Promise.all([find(), goodsOf(row.value.invCode)]),
    )
    goods.value = lines
    return (
      !!storedFeedback && (await arrival.seenGoods.accepts(lines, step, t)) && form.accepts(whole(storedFeedback), step)
    )
  }

  async function submit() {
    const { id, signedStatus } = form.record
    try {
      if (signedStatus === signed.normal) await call.post('storeterminal', path('Audit'), { id, auitStatus: 1 })
      else await call.put('storeterminal', `${path('UpdateStatus')}?sbillCode=${encodeURIComponent(row.value.sBillNo)}`)
    } finally {
      // Without an answer, the feedback may have been submitted all the same.
      refreshSet()
      await load(form.renew)
    }
    // After an abnormal delivery the service only gets the number of the request, and may have submitted the feedback
    // on another part of it.
    if (state.value === 'ready' && arrival.isOpen())
      throw new ServerError(t('feedbackNotSubmitted', '这张签收反馈单还没有提交，请再试一次'))
  }

  return {
    t,
    arrival,
    unsavedFeedback,
    handleSave: () => (form.isEditable && document.value && form.isSound() ? store() : undefined),
    maySubmit: () => form.isEditable && !arrival.isNew.value && !form.isChanged,
    async send() {
      try {
        if (!(await isRead())) return
        await withLoading(t('loading', '加载中'), submit)
        toast(t('TJCG', '提交成功'))
      } catch (error) {
        showError(error)
      }
    },
  }
}
