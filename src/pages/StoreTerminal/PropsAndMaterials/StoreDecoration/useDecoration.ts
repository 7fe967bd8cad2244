import { computed, ref, shallowRef, watch } from 'vue'
import { call, showError } from '@/api'
import { isAsSeen, SET_BUTTONS } from '@/bills'
import { GetDateTime } from '@/common'
import { asPrivateFiles, faultOfFile, useUploads, type StoredFile } from '@/files'
import { refreshSet } from '@/lists'
import { dialogs, toast, usePage, withLoading } from '@/platform'
import { layOver } from '@/records'
import { kept } from '@/store'
import { reviewBody, useOpinion, useRequest } from '@/storeTerminal'
import {
  answersOver,
  contentStates,
  designStates,
  loadDesigns,
  loadPapers,
  loadSubmission,
  mostFiles,
  post,
  stages,
  type Design,
  type Paper,
  type Question,
  type Submission,
} from './decoration'

/** The request of a new store, from its questionnaire by way of its design to its props. */
export function useDecoration() {
  const stage = ref<number>(0)
  const request = useRequest('StoreDecoration', {
    buttonsFor: (status) =>
      stage.value === stages.details ? SET_BUTTONS(status).filter(({ event }) => event === 'save') : [],
  })
  const { bill } = request
  const { t } = bill
  const opinion = useOpinion()
  const designs = shallowRef<Design[]>([])
  const papers = shallowRef<Paper[]>([])
  const form = ref<Submission>()
  const questions = ref<Question[]>()
  const isStored = ref(false)
  /** What was answered when the user began. */
  let base = { form: {} as Submission, questions: [] as Question[] }
  const isMainModify = ref(false)
  usePage().onLeave(() => !isMainModify.value || dialogs.discard(t('dataNotSaved', '数据未保存,是否退出')))

  const isOpen = computed(() => [0, 3].includes(Number(bill.status)))
  /** Its papers are with head office, or have passed. */
  const isQuestionable = computed(
    () => !isOpen.value || Number(bill.header.checkStatus) === contentStates.passed || !bill.can('Update'),
  )

  async function loadContent() {
    try {
      const [submission, files, versions] = await Promise.all([
        loadSubmission(bill.id),
        loadPapers(bill.id),
        loadDesigns(bill.id),
      ])
      papers.value = files
      designs.value = versions
      // What was typed and isn't saved yet stays.
      if (!isMainModify.value) {
        form.value = submission.form
        questions.value = submission.questions
        isStored.value = submission.isStored
        base = JSON.parse(JSON.stringify({ form: submission.form, questions: submission.questions ?? [] }))
      }
      const hasPassed = Number(bill.header.checkStatus) === contentStates.passed
      stage.value = !hasPassed
        ? stages.content
        : versions.some(({ status }) => status === designStates.passed)
          ? stages.details
          : stages.design
    } catch (error) {
      showError(error)
      bill.failed = true
    }
  }
  watch(() => bill.version, loadContent)

  /** One step of the review. Without an answer the request itself tells what has become of it. */
  async function act(right: string, deed: () => Promise<unknown>, done: [string, string]) {
    if (!bill.can(right)) return
    try {
      await withLoading(t('loading', '加载中'), deed)
      toast(t(...done))
      opinion.served()
    } catch (error) {
      showError(error)
    }
    refreshSet()
    await request.open()
  }
  const body = (checkResult: number, checkNote = '') =>
    reviewBody('storeDecorationReqOrder', bill.header, checkResult, checkNote)
  /** The reviewer's word. It counts for what he has read: the store may have changed that meanwhile. */
  async function askForWord() {
    const word = await opinion.ask()
    return word && (await isAsSeen(bill)) ? word : undefined
  }
  const noTemplate = () => {
    if (!questions.value?.length) toast(t('StoreTerminalLaugale11', '请添加问卷模板'))
    return !questions.value?.length
  }

  const uploads = useUploads<StoredFile, number>({
    road: asPrivateFiles,
    room: (group) => mostFiles - papers.value.filter(({ fileType }) => fileType === group).length,
    full: () => t('attachments6', '附件上传不超过12个！'),
    faultOf: (file) => {
      const fault = faultOfFile(file)
      return fault && t(...fault)
    },
    async keep(stored, fileType) {
      await store(stored.map((file) => ({ ...file, propMatReqId: 0, fileType, remark: '', id: 0 })))
    },
  })
  async function store(reqObjLst: object[]) {
    await post('AddOrUpdateReqContent', { checkOpinion: '', reqObjLst, id: bill.id })
    papers.value = await loadPapers(bill.id)
  }
  const mayChangePapers = () => !isQuestionable.value && bill.can('Send')

  return {
    ...request,
    opinion,
    stage,
    designs,
    papers,
    form,
    questions,
    isStored,
    isMainModify,
    isOpen,
    isQuestionable,
    uploads,
    mayChangePapers,
    changed: () => void (isMainModify.value = true),

    async handlesave() {
      if (!isMainModify.value || isQuestionable.value || noTemplate()) return
      try {
        await withLoading(t('saving', '保存中'), async () => {
          const now = await loadSubmission(bill.id)
          if (now.isStored) {
            questions.value = answersOver(base.questions, questions.value!, now.questions ?? [])
            form.value = layOver(base.form, { ...form.value! }, now.form)
          }
          const content = { ...form.value!, propMatReqId: bill.id, formContent: JSON.stringify(questions.value) }
          await post('AddOrUpdateReqSubmit', content)
          base = JSON.parse(JSON.stringify({ form: content, questions: questions.value }))
        })
        isMainModify.value = false
        isStored.value = true
        toast(t('SaveSuccess', '保存成功'))
      } catch (error) {
        showError(error)
      }
    },
    sendCheck: () =>
      isMainModify.value || noTemplate() ? undefined : act('Send', () => post('Send', body(0)), ['TJCG', '提交成功']),

    /** What doesn't pass goes back to the store. */
    async checkContent() {
      const word = await askForWord()
      if (!word) return
      const { isPass, text } = word
      await act(
        'Audit',
        async () => {
          const now = body(0)
          await post('ReqContentCheck', {
            id: bill.id,
            checkStatus: isPass ? contentStates.passed : contentStates.rejected,
            checkOpinion: text,
            approvedBy: kept.userName.get(),
            approvedTime: now.checkTime,
          })
          if (!isPass) await post('AntiSend', body(1))
        },
        isPass ? ['94Passed', '已通过'] : ['ReplenishmentSheet5', '操作成功'],
      )
    },

    async checkDesign({ version, versionSeq }: Design) {
      const word = await opinion.ask()
      if (!word) return
      const { isPass, text } = word
      await act(
        'Send',
        () =>
          post('ReqDesingAudit', {
            propMatReqId: Number(bill.id),
            version,
            versionSeq,
            status: isPass ? designStates.passed : designStates.rejected,
            rejectionReason: isPass ? '' : text,
            remark: '',
          }),
        isPass ? ['94Passed', '已通过'] : ['ReplenishmentSheet5', '操作成功'],
      )
    },

    async handleAudit() {
      if (bill.isModified) return toast(t('pleaseSaveFirst', '请先保存页面信息'))
      if (![bill.header.receiptDate, bill.header.openingDate].every((day) => GetDateTime(day)))
        return toast(t('storeDecorationLG9', '请添加期望收货日期和预计开业日期'))
      if (!bill.lines.length) return toast(t('notData', '暂无数据'))
      const word = await askForWord()
      if (!word) return
      const { isPass, text } = word
      await act(
        'Audit',
        () =>
          isPass
            ? post('Audit', body(1, text))
            : call.post('storeterminal', 'PostSaleOrder/UpdateRejectionReason', {
                id: Number(bill.id),
                rejectionReason: text,
              }),
        isPass ? ['AuditSuccess', '审核成功'] : ['StoreTerminalLaugale14', '驳回成功'],
      )
    },
    async handleAntiAudit() {
      if (await dialogs.confirm(t('sureAntiAudit', '确定要反审核吗？')))
        await act('AntiAudit', () => post('AntiAudit', { ...body(1), billCode: bill.header.billCode }), [
          'SettleUnAuditSuccess',
          '反审核成功',
        ])
    },
    async StopData() {
      if (await dialogs.destroy(t('sureStop', '终止后不能恢复，确定终止吗？'), t('stopRequest', '终止')))
        await act('Audit', () => post('Stop', body(4)), ['terminationSuccess', '终止成功'])
    },

    async delUploadFile(file: StoredFile) {
      if (
        !mayChangePapers() ||
        !(await dialogs.destroy(t('sureDeleteFile', '确认删除文件{0}？', file.fileName), t('Delete', '删除')))
      )
        return
      try {
        await withLoading(t('PendingDeletion', '删除中'), () =>
          post('DeleteReqContent', { id: bill.id, objIds: [file.id] }),
        )
        papers.value = await loadPapers(bill.id)
      } catch (error) {
        showError(error)
      }
    },
    async saveRemark({ fileType, fileName, fileUrl, id }: Paper, remark: string) {
      if (!bill.can('Send')) return false
      try {
        await withLoading(t('saving', '保存中'), () =>
          store([{ propMatReqId: bill.id, fileType, fileName, fileUrl, id, remark }]),
        )
        return true
      } catch (error) {
        showError(error)
        return false
      }
    },
  }
}
export type Decoration = ReturnType<typeof useDecoration>
