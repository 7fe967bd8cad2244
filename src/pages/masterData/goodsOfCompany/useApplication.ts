import type { Ref } from 'vue'
import { ServerError, showError, type Translate } from '@/api'
import { merge, useAttempt } from '@/changes'
import { withLoading, type usePage } from '@/platform'
import type { useRecordForm } from '@/records'
import { transformData, type Applicant } from './application'
import { formOfApplication, applicationForNewGoods, type GoodsForm } from './fields'
import * as api from './goodsFormApi'
import type { Application, GoodsField, GoodsKind, KnownGoods } from './goodsFormApi'

interface Given {
  page: ReturnType<typeof usePage>
  t: Translate
  form: ReturnType<typeof useRecordForm<GoodsForm>>
  fields: Ref<GoodsField[]>
  kind: Ref<GoodsKind | undefined>
  /** Set when the application is for goods that the chain already has. */
  knownGoods: Ref<KnownGoods | undefined>
  /** The application as the gateway has it: this is sent for review. */
  filedApplication: Ref<Pick<Application, 'id'> | undefined>
  applicant: Pick<Applicant, 'id' | 'code'>
  /** The application as the list has it. */
  row: Partial<Record<string, string>>
}

/** The application that belongs to the form. It is filed only once; later changes don't overwrite what others have changed. */
export function useApplication({ page, t, form, fields, kind, knownGoods, filedApplication, applicant, row }: Given) {
  /** The application as it was when the user began. */
  let baseApplication: object | undefined

  function adopt(application: Application) {
    filedApplication.value = application
    const plainFields = Object.entries(application).filter((entry): entry is [string, string | number] =>
      ['string', 'number'].includes(typeof entry[1]),
    )
    page.rename({ ...Object.fromEntries(plainFields), editFlag: 'true' })
  }

  const codeOf = (application: object) => String((application as Partial<Application>).productCode)
  const applicationNow = (fallback: object) =>
    api.applicationNow(applicant.id, filedApplication.value as Application, fallback)

  const applicationFrom = (record: GoodsForm): object =>
    knownGoods.value
      ? { ...transformData(knownGoods.value, applicant), basGoodsKindId: kind.value!.id }
      : applicationForNewGoods(record, kind.value!, applicant, row)

  interface Filed {
    form: GoodsForm
    application: object
    others: number[]
  }
  const filing = useAttempt<Filed, Application>({
    name: () => `goods:${form.draft}`,
    async find({ application, others }) {
      const applications = await api.getOpenApplications(applicant.id, [codeOf(application)])
      const newApplication = applications.find(({ id }) => !others.includes(id))
      return newApplication ? { result: newApplication } : 'missing'
    },
    t,
  })

  async function create() {
    const application = applicationFrom(form.record)
    const code = codeOf(application)
    async function note() {
      if (!knownGoods.value && (await api.goodsIsExist(code)) === true)
        throw new ServerError(t('codeTaken', '商品编码 {0} 已存在，请重新扫描或输入，带出资料', code))
      const others = (await api.getOpenApplications(applicant.id, [code])).map(({ id }) => id)
      return { form: form.sending(), application, others }
    }
    const outcome = await filing.send(note, async () => {
      const { basGoods, failedGoods } = await api.addGoods([application])
      if (failedGoods?.length) throw new ServerError(failedGoods[0].regMsg.join(',') || t('saveFailed', '保存失败'))
      if (!basGoods?.length) throw new Error('nothing is said of the application')
      return basGoods[0]
    })
    if (!outcome) return false
    adopt(outcome.result)
    baseApplication = application
    form.saved(form.record, form.record)
    return true
  }

  /**
   * Saves a changed application. What others have changed since the user began stays. `sentForm` is the form of a new
   * application that turned out to have been filed.
   */
  async function update(sentForm?: GoodsForm) {
    const { id } = filedApplication.value!
    const saving = t('saving', '保存中')
    try {
      const currentApplication = await withLoading(saving, () => applicationNow(applicationFrom(form.record)))
      const record =
        currentApplication && !knownGoods.value
          ? await form.over(formOfApplication(fields.value, currentApplication as Application), sentForm)
          : form.record
      if (!record) return false
      const ownApplication = applicationFrom(record)
      const applicationToSave = currentApplication
        ? merge<object>(baseApplication ?? ownApplication, ownApplication, currentApplication).record
        : ownApplication
      await withLoading(saving, () => api.editGoods(Number(id), applicationToSave))
      adopt({ ...filedApplication.value, ...applicationToSave, id } as Application)
      baseApplication = applicationToSave
      form.saved(record, knownGoods.value ? record : formOfApplication(fields.value, applicationToSave as Application))
      return true
    } catch (error) {
      showError(error)
      return false
    }
  }

  async function store() {
    if (filedApplication.value) return update()
    const earlierOutcome = await filing.settle()
    if (earlierOutcome === 'open') return false
    if (earlierOutcome === 'missing') return create()
    // The earlier request has succeeded. Fields that were typed after it still have to be saved.
    adopt(earlierOutcome.result)
    baseApplication = earlierOutcome.note.application
    return update(earlierOutcome.note.form)
  }

  /** Whether the user has seen the state to which the step applies. Goods that the chain already has can't be changed. */
  async function isRead(step: string, isRemoval = false) {
    if (knownGoods.value) return true
    try {
      const currentApplication = await withLoading(t('loading', '加载中'), () => applicationNow(baseApplication!))
      if (!currentApplication) return true
      if (!(await form.accepts(formOfApplication(fields.value, currentApplication as Application), step, isRemoval)))
        return false
      filedApplication.value = { ...filedApplication.value!, ...currentApplication }
      return true
    } catch (error) {
      showError(error)
      return false
    }
  }

  return { begin: (application: object) => void (baseApplication = application), store, isRead }
}
