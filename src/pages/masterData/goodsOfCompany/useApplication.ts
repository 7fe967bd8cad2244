import type { Ref } from 'vue'
import { ServerError, showError, type Translate } from '@/api'
import { merge, useAttempt } from '@/changes'
import { withLoading, type usePage } from '@/platform'
import type { useRecordForm } from '@/records'
import { transformData, type Applicant } from './application'
import { fromSaved, newGoods, type GoodsForm } from './fields'
import * as api from './goodsFormApi'
import type { Application, GoodsField, GoodsKind, KnownGoods } from './goodsFormApi'

interface Given {
  page: ReturnType<typeof usePage>
  t: Translate
  form: ReturnType<typeof useRecordForm<GoodsForm>>
  fields: Ref<GoodsField[]>
  kind: Ref<GoodsKind | undefined>
  /** Set when the application is for goods that the chain already has. */
  known: Ref<KnownGoods | undefined>
  /** The application as the gateway has it: this is sent for review. */
  saved: Ref<Pick<Application, 'id'> | undefined>
  applicant: Pick<Applicant, 'id' | 'code'>
  /** The application as the list has it. */
  row: Partial<Record<string, string>>
}

/** The application that belongs to the form. It is filed only once; later changes don't overwrite what others have changed. */
export function useApplication({ page, t, form, fields, kind, known, saved, applicant, row }: Given) {
  /** The application as it was when the user began. */
  let before: object | undefined

  function adopt(application: Application) {
    saved.value = application
    const plain = Object.entries(application).filter((entry): entry is [string, string | number] =>
      ['string', 'number'].includes(typeof entry[1]),
    )
    page.rename({ ...Object.fromEntries(plain), editFlag: 'true' })
  }

  const codeOf = (application: object) => String((application as Partial<Application>).productCode)
  const applicationNow = (own: object) => api.applicationNow(applicant.id, saved.value as Application, own)

  const applicationFrom = (record: GoodsForm): object =>
    known.value
      ? { ...transformData(known.value, applicant), basGoodsKindId: kind.value!.id }
      : newGoods(record, kind.value!, applicant, row)

  interface Filed {
    form: GoodsForm
    application: object
    others: number[]
  }
  const filing = useAttempt<Filed, Application>({
    name: () => `goods:${form.draft}`,
    async find({ application, others }) {
      const found = await api.openApplications(applicant.id, [codeOf(application)])
      const own = found.find(({ id }) => !others.includes(id))
      return own ? { result: own } : 'missing'
    },
    t,
  })

  async function create() {
    const application = applicationFrom(form.record)
    const code = codeOf(application)
    async function note() {
      if (!known.value && (await api.goodsIsExist(code)) === true)
        throw new ServerError(t('codeTaken', '商品编码 {0} 已存在，请重新扫描或输入，带出资料', code))
      const others = (await api.openApplications(applicant.id, [code])).map(({ id }) => id)
      return { form: form.sending(), application, others }
    }
    const made = await filing.send(note, async () => {
      const { basGoods, failedGoods } = await api.addGoods([application])
      if (failedGoods?.length) throw new ServerError(failedGoods[0].regMsg.join(',') || t('saveFailed', '保存失败'))
      if (!basGoods?.length) throw new Error('nothing is said of the application')
      return basGoods[0]
    })
    if (!made) return false
    adopt(made.result)
    before = application
    form.saved(form.record, form.record)
    return true
  }

  /**
   * Saves a changed application. What others have changed since the user began stays. `sent` is the form of a new application
   * that turned out to have been filed.
   */
  async function update(sent?: GoodsForm) {
    const { id } = saved.value!
    const saving = t('saving', '保存中')
    try {
      const now = await withLoading(saving, () => applicationNow(applicationFrom(form.record)))
      const record =
        now && !known.value ? await form.over(fromSaved(fields.value, now as Application), sent) : form.record
      if (!record) return false
      const own = applicationFrom(record)
      const whole = now ? merge<object>(before ?? own, own, now).record : own
      await withLoading(saving, () => api.editGoods(Number(id), whole))
      adopt({ ...saved.value, ...whole, id } as Application)
      before = whole
      form.saved(record, known.value ? record : fromSaved(fields.value, whole as Application))
      return true
    } catch (error) {
      showError(error)
      return false
    }
  }

  async function store() {
    if (saved.value) return update()
    const earlier = await filing.settle()
    if (earlier === 'open') return false
    if (earlier === 'missing') return create()
    // The earlier request has succeeded. Fields that were typed after it still have to be saved.
    adopt(earlier.result)
    before = earlier.note.application
    return update(earlier.note.form)
  }

  /** Whether the user has seen the state to which the step applies. Goods that the chain already has can't be changed. */
  async function isRead(step: string, isRemoval = false) {
    if (known.value) return true
    try {
      const now = await withLoading(t('loading', '加载中'), () => applicationNow(before!))
      if (!now) return true
      if (!(await form.accepts(fromSaved(fields.value, now as Application), step, isRemoval))) return false
      saved.value = { ...saved.value!, ...now }
      return true
    } catch (error) {
      showError(error)
      return false
    }
  }

  return { begin: (application: object) => void (before = application), store, isRead }
}
