import { computed, ref, shallowRef } from 'vue'
import { ServerError, showError, useTexts } from '@/api'
import { isOpen, merge, refreshSet, useAttempt } from '@/changes'
import { tellFailure } from '@/components'
import { toast, usePage, withLoading } from '@/platform'
import { useRecordForm } from '@/records'
import { useScanner } from '@/scan'
import { transformData } from './application'
import { chosen, fromApplication, fromKnown, fromSaved, newGoods, rowsOf, type GoodsForm, type Option } from './fields'
import * as api from './goodsFormApi'
import type { Application, GoodsField, GoodsKind, KnownGoods } from './goodsFormApi'

/** One application for goods: new, still to be sent, or only to be looked at. */
export function useGoodsForm() {
  const page = usePage()
  const t = useTexts('BasicDataAPP', 'ShopTools')
  const isOld = page.query.flag('editFlag')
  /** As the list has it: every value is a text. */
  const row: Partial<Record<string, string>> = isOld
    ? Object.fromEntries(Object.keys(page.query.raw).map((name) => [name, page.query.text(name)]))
    : {}
  const isView = isOld && (![0, 3].includes(Number(row.status)) || !Number(row.operationId))
  const applicant = { id: page.query.number('ouId'), code: page.query.text('ouCode') }

  const state = ref<'loading' | 'ready' | 'failed'>('loading')
  const kind = shallowRef<GoodsKind>()
  const known = shallowRef<KnownGoods>()
  const rights = shallowRef<Partial<Record<string, boolean>>>({})
  const options = shallowRef<Partial<Record<string, Option[]>>>({})
  /** As the gateway has it: what is sent for review. */
  const saved = shallowRef<Pick<Application, 'id'> | undefined>(isOld ? (row as unknown as Application) : undefined)
  const isSaved = ref(false)
  /** The application as the user began with it. */
  let before: object | undefined

  const fields = computed(() => (kind.value?.goodsFieldsList ?? []).filter(({ isShow }) => isShow))
  const scanner = useScanner(({ code }) => lookUp(code), { enableFocusLock: false, cameraPause: 'close' })
  const rows = computed(() =>
    rowsOf(fields.value, {
      t,
      lookUp,
      scan: scanner.initNativeScan,
      clear: () => take({}, undefined),
      choose,
      isLocked: () => !!known.value,
      hasCode: () => !!saved.value,
      optionsOf: ({ fieldName }) => options.value[fieldName] ?? [],
    }),
  )
  const form = useRecordForm<GoodsForm>({
    record: {},
    rows,
    t,
    isEditable: () => !isView && state.value === 'ready',
    /** Goods that the chain has already are applied for as they are, after a reload too. */
    async resume({ productCode }) {
      if (saved.value || !productCode) return
      const goods = await api.getGoods(String(productCode)).catch(() => undefined)
      if (goods?.productId) known.value = goods
    },
  })

  function take(record: GoodsForm, goods: KnownGoods | undefined) {
    form.record = record
    known.value = goods
    form.isChanged = Object.keys(record).length > 0
    isSaved.value = false
  }

  /** Fills the form with what the chain has under a code. */
  async function lookUp(code: string) {
    if (!code || saved.value || known.value) return
    form.change({ productCode: code })
    const goods = await withLoading(t('loading', '加载中'), () => api.getGoods(code)).catch(showError)
    if (goods?.productId) take({ ...fromKnown(fields.value, goods) }, goods)
  }

  async function choose({ fieldName }: GoodsField, option: Option): Promise<GoodsForm> {
    if (fieldName !== 'Model') return chosen(fieldName, option)
    const relatives = await withLoading(t('loading', '加载中'), () => api.getRelateByModel(Number(option.id))).catch(
      showError,
    )
    return {
      ...chosen('Model', option),
      ...chosen('Series', { id: relatives?.seriesId ?? '', label: relatives?.seriesPropertyValueName ?? '' }),
      ...chosen('Item', { id: relatives?.itemId ?? '', label: relatives?.itemPropertyValueName ?? '' }),
      ...chosen('Kind', { id: relatives?.kindId ?? '', label: relatives?.kindPropertyValueName ?? '' }),
    }
  }

  /** Lists come one by one: who opens one that is still on its way finds it empty. */
  function loadOptions({ categoryIds, categoryName }: GoodsKind) {
    const put = (more: Partial<Record<string, Option[]>>) => void (options.value = { ...options.value, ...more })
    for (const { fieldName, dictionaryJsonDto, propertyId } of fields.value) {
      if (dictionaryJsonDto)
        put({
          [fieldName]: dictionaryJsonDto.ids.map((id, index) => ({ id, label: dictionaryJsonDto.paramName[index] })),
        })
      if (fieldName === 'Season' && propertyId) {
        api.getPropertyListById(propertyId).then(
          (values) =>
            put({
              Season: values.map(({ id, propertyValueName, propertyValueCode }) => ({
                id,
                label: propertyValueName,
                code: propertyValueCode,
              })),
            }),
          showError,
        )
      }
    }
    api
      .getUnitData()
      .then(
        (units) => put({ unit: units.map(({ id, unitName, unitCode }) => ({ id, label: unitName, code: unitCode })) }),
        showError,
      )
    api.getBrandListData().then(
      (brands) =>
        put({
          brand: options.value.brand?.map((brand) => ({
            ...brand,
            code: brands.find(({ id }) => id === brand.id)?.brandCode,
          })),
        }),
      showError,
    )
    if (!fields.value.some(({ fieldName }) => ['Size', 'Color'].includes(fieldName))) return
    api.getSizeAndColorData(categoryIds.split(',')[0], categoryName?.[0]).then((specs) => {
      for (const [code, values] of Object.entries(specs))
        put({ [code]: values.map(({ specValueCode, specValueName }) => ({ id: specValueCode, label: specValueName })) })
    }, showError)
  }

  async function load() {
    state.value = 'loading'
    form.failure = undefined
    try {
      const [asked, may] = await Promise.all([
        api.getKind(page.query.number('basGoodsKindId')),
        api.applicationRights().catch(() => ({})),
      ])
      kind.value = asked
      rights.value = may ?? {}
      const stored = isOld
        ? fromApplication(fields.value, row as Record<string, string>, await api.getGoodsDetail(row.id!))
        : {}
      if (isOld) before = newGoods(stored, asked, applicant, row)
      await form.show(stored)
      state.value = 'ready'
      if (!isView) loadOptions(asked)
    } catch (error) {
      state.value = 'failed'
      form.failure = error
      tellFailure(error)
    }
  }
  // Goods that are only looked at need no form.
  if (isView) state.value = 'ready'
  else void load()

  function adopt(application: Application) {
    saved.value = application
    const plain = Object.entries(application).filter((entry): entry is [string, string | number] =>
      ['string', 'number'].includes(typeof entry[1]),
    )
    page.rename({ ...Object.fromEntries(plain), editFlag: 'true' })
  }

  const codeOf = (application: object) => String((application as Partial<Application>).productCode)

  const applicationFrom = (record: GoodsForm): object =>
    known.value
      ? { ...transformData(known.value, applicant), basGoodsKindId: kind.value!.id }
      : newGoods(record, kind.value!, applicant, row)

  /** As the gateway has it by now: what it doesn't tell is as in `own`. Nothing once it is out of the applicant's hands. */
  async function applicationNow(own: object) {
    const { id } = saved.value!
    const found = await api.openApplications(applicant.id, [codeOf(saved.value!)])
    const now = found.find((other) => Number(other.id) === Number(id))
    return now && Object.fromEntries(Object.entries(own).map(([field, value]) => [field, now[field] ?? value]))
  }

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
        throw new ServerError(t('codeTaken', '商品编码 {0} 已存在，请扫描或输入后重新带出', code))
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

  /** What others have changed since the user began stays. `sent` is a new one that turned out to be filed. */
  async function update(sent?: GoodsForm) {
    const { id } = saved.value!
    const saving = t('saving', '保存中')
    try {
      const now = await withLoading(saving, () => applicationNow(applicationFrom(form.record)))
      const record =
        now && !known.value ? await form.over(fromSaved(fields.value, now as Application), sent) : form.record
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
    // What was typed since then is still to be saved.
    adopt(earlier.result)
    before = earlier.note.application
    return update(earlier.note.form)
  }

  /** What only is looked at, and goods of the chain, nobody changes. */
  async function isRead(deed: string) {
    if (isView || known.value) return true
    try {
      const now = await withLoading(t('loading', '加载中'), () => applicationNow(before!))
      if (!now) return true
      if (!(await form.accepts(fromSaved(fields.value, now as Application), deed))) return false
      saved.value = { ...saved.value!, ...now }
      return true
    } catch (error) {
      showError(error)
      return false
    }
  }

  /** Tells what has gone wrong; whether it went well. */
  async function run(text: string, work: () => Promise<unknown>, done: string) {
    try {
      await withLoading(text, work)
    } catch (error) {
      if (isOpen(error)) refreshSet()
      showError(error)
      return false
    }
    refreshSet()
    toast(done)
    return true
  }
  async function leave(pages = 1) {
    form.isChanged = false
    if (page.shown.value) await page.stack.back(pages)
  }

  return {
    t,
    form,
    rows,
    state,
    row,
    isView,
    isOld,
    rights,
    load,
    change(changed: Partial<GoodsForm>) {
      form.change(changed)
      isSaved.value = false
    },
    isSaved,
    async save() {
      if (!form.isSound()) return
      isSaved.value = await store()
      if (!isSaved.value) return
      refreshSet()
      toast(t('SaveSuccess', '保存成功'))
    },
    /** What the form holds must have been saved; what is only looked at has been. */
    async send() {
      if (!saved.value || (!isView && !isSaved.value)) return toast(t('saveFirst', '请先保存'))
      if (!(await isRead(t('Send', '送审')))) return
      // A new one leads past the choice of its kind, back to the list.
      if (await run(t('sending', '送审中'), () => api.sendApplication(saved.value!), t('sentForReview', '送审成功')))
        await leave(isOld ? 1 : 2)
    },
    async withdraw() {
      if (await run(t('loading', '加载中'), () => api.withdrawApplication(saved.value!), t('withdrawn', '反送审成功')))
        await leave()
    },
    async remove() {
      if (
        (await isRead(t('Delete', '删除'))) &&
        (await run(
          t('requesting', '请求中'),
          () => api.deleteApplication(saved.value!.id),
          t('deleteSuccess', '删除成功'),
        ))
      )
        await leave(isOld ? 1 : 2)
    },
  }
}
