import { computed, ref, shallowRef, watch } from 'vue'
import { showError } from '@/api'
import { isWithMaker, SET_BUTTONS } from '@/bills/review'
import { useSeen } from '@/changes'
import { toast, withLoading } from '@/platform'
import { useRecordForm } from '@/records'
import { useRequest } from '@/storeTerminal'
import {
  contentOf,
  contentRows,
  contentStates,
  designFacts,
  designStates,
  keyOfDesign,
  loadDesigns,
  loadPapers,
  loadSubmission,
  post,
  stages,
  submissionOf,
  type Content,
  type Design,
  type Question,
} from './decoration'
import { useDecorationReview } from './useDecorationReview'
import { usePapers } from './usePapers'

/** The present stage of a request: the questionnaire leads to a design, and the design to the props. */
function stageOf({ status, checkStatus }: { status: unknown; checkStatus?: number }, designs: Design[]) {
  // Not every service reports that the papers have passed. If they were sent and there is a design, they must have
  // passed.
  const havePassed =
    Number(checkStatus) === contentStates.passed || (!isWithMaker(Number(status)) && designs.length > 0)
  if (!havePassed) return stages.content
  return designs.some((design) => design.status === designStates.passed) ? stages.details : stages.design
}

/** The request of a new store, from its questionnaire by way of its design to its props. */
export function useDecoration() {
  const stage = ref<number>(0)
  const request = useRequest('StoreDecoration', {
    // A request may stay "sent" after its papers were sent. Its props can be edited until they are audited.
    statusOf: ({ status }) => (stage.value === stages.details && Number(status) === 1 ? 0 : status),
    buttonsFor: (status) =>
      stage.value === stages.details ? SET_BUTTONS(status).filter(({ event }) => event === 'save') : [],
  })
  const { bill } = request
  const { t } = bill
  const designs = shallowRef<Design[]>([])
  const questions = shallowRef<Question[]>()
  const isStored = ref(false)
  const designsRead = useSeen<Design[]>((versions) => designFacts(versions, t))

  const isOpen = computed(() => isWithMaker(Number(bill.status)))
  /**
   * Whether the papers can't be changed: they are with head office or have passed, or the user has no right to change
   * them.
   */
  const isQuestionable = computed(
    () =>
      stage.value > stages.content ||
      !isOpen.value ||
      Number(bill.header.checkStatus) === contentStates.passed ||
      !bill.can('Update'),
  )

  const { papersRead, ...filing } = usePapers(bill, isQuestionable)
  const { papers } = filing

  const content = useRecordForm<Content>({
    record: contentOf({ propMatReqId: bill.id, marketingManager: '', consigneePhone: '', formContent: '' }),
    rows: () => contentRows(questions.value ?? []),
    isEditable: () => !isQuestionable.value,
    about: 'address',
    t,
  })

  /** Loads everything beside the bill itself. Typed values that aren't saved yet are kept. */
  async function fetchContent() {
    const [submission, files, versions] = await Promise.all([
      loadSubmission(bill.id),
      loadPapers(bill.id),
      loadDesigns(bill.id),
    ])
    papers.value = files
    designs.value = versions
    isStored.value = submission.isStored
    if (!content.isChanged) questions.value = submission.questions
    return contentOf(submission.form, submission.questions)
  }
  let isShown = false
  async function loadContent() {
    try {
      const loadedContent = await fetchContent()
      if (!isShown) {
        papersRead.show(papers.value)
        designsRead.show(designs.value)
        await content.show(loadedContent)
        isShown = true
      } else if (!content.isChanged) content.renew(loadedContent)
      stage.value = stageOf(bill.header, designs.value)
    } catch (error) {
      showError(error)
      bill.failed = true
    }
  }
  watch(() => bill.version, loadContent)

  /**
   * Shows the user what others have changed in the request, before it is sent or reviewed. Returns whether to go on.
   */
  async function isRead(action: string) {
    if (!filing.uploads.mayGoOut() || !(await bill.accepts(action))) return false
    try {
      const loadedContent = await withLoading(t('loading', '加载中'), fetchContent)
      return (
        (await content.accepts(loadedContent, action)) &&
        (await papersRead.accepts(papers.value, action, t)) &&
        (await designsRead.accepts(designs.value, action, t))
      )
    } catch (error) {
      showError(error)
      return false
    }
  }
  const noTemplate = () => {
    if (!questions.value?.length) toast(t('StoreTerminalLaugale11', '请添加问卷模板'))
    return !questions.value?.length
  }

  const { sendCheck, checkDesign, ...review } = useDecorationReview(request, isRead)

  return {
    ...request,
    ...review,
    stage,
    designs,
    ...filing,
    content,
    questions,
    isStored,
    isOpen,
    isQuestionable,
    /** Unsaved answers would be lost with the request. */
    remove() {
      const operation = request.remove()
      return {
        ...operation,
        run: () => (content.isChanged ? toast(t('pleaseSaveFirst', '请先保存页面信息')) : operation.run()),
      }
    },
    async handlesave() {
      if (bill.isModified && !(await (content.isChanged ? request.handleSave() : request.save()))) return
      if (!content.isChanged || isQuestionable.value || noTemplate()) return
      const saving = t('saving', '保存中')
      try {
        const { form, questions: answers } = await withLoading(saving, () => loadSubmission(bill.id))
        const mergedContent = await content.over(contentOf(form, answers))
        if (!mergedContent) return
        const submission = submissionOf({ ...mergedContent, propMatReqId: bill.id }, questions.value!)
        await withLoading(saving, () => post('AddOrUpdateReqSubmit', submission))
        content.saved(mergedContent, mergedContent)
        isStored.value = true
        toast(t('SaveSuccess', '保存成功'))
      } catch (error) {
        showError(error)
      }
    },
    /** The user knows their own decision; any other changes still count as unread. */
    async checkDesign(design: Design) {
      if (await checkDesign(design))
        designsRead.markRead(await loadDesigns(bill.id).catch(() => designs.value), [keyOfDesign(design)])
    },
    async sendCheck() {
      if (!content.isChanged && !bill.isModified && !noTemplate()) await sendCheck()
    },
  }
}
export type Decoration = ReturnType<typeof useDecoration>
